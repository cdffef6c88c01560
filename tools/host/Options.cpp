// SPDX-License-Identifier: AGPL-3.0-or-later
#include "Options.h"

// Holds the help text and turns the words of the command line into lists of values by option name.
// The text is also the list of known options: the constructor accepts an option with a value only
// if its name stands here after two spaces and before one, so rewording a line can change what is
// accepted.
const char* const Options::usage = R"(Usage: halcyne_host MODULE.vst3 [OPTION]...

Loads the module and does what the options ask, in this order:
  --load-state FILE     restore the state
  --patch LAYERS        put these layers in place of the patch's; see below
  --set NAME=VALUE      set a parameter, found by name, to a value from 0 to 1; may be repeated
  --render FILE.wav     process audio and write the main output
  --editor FILE.png     open the editor, play in a loop, and write a picture; needs a display
    --size WxH            resize the editor first
    --wait MS             how long it stays open before the picture (1000)
  --save-state FILE     write the state
  --info                print identity, buses and parameters as JSON
    --unused              with the parameter slots that nothing uses

What is played:
  --input FILE          audio for the main input (silence)
  --sidechain FILE      turn the sidechain on and give it this audio
  --notes FILE          notes, one a line: START LENGTH KEY VELOCITY, times in seconds
  --length SECONDS      how long (all of the audio, and the notes and a second more; else 2)
  --rate HZ             sample rate (that of the audio, else 48000)
  --block SAMPLES       block size (512)

  --folder FOLDER       where relative file names start (the current folder)

LAYERS are parted by ";". Each is a list of engines, parted by ",", and may begin with a source:
input, sidechain, synth, particles, noise, sample=FILE, or layer=N for an earlier layer's output.
An engine's second signal follows a "=": input, sidechain or a layer's number.
  --patch "lpf,chorus"
  --patch "synth,phaser; particles,fdnreverb; noise,vocoder=1"
)";

Options::Options (const juce::StringArray& words) : module (fileFrom (words[0]))
{
    // An option without a value must be named here, or the word after it would be taken as its
    // value.
    const juce::StringArray switches { "--info", "--unused" };

    for (int i = 1; i < words.size(); ++i)
    {
        const auto& name = words[i];

        // A switch gets an empty list, which is enough for has() to find it.
        if (switches.contains (name))
            values[name];
        else if (! name.startsWith ("--") || ! juce::String (usage).contains ("  " + name + " "))
            throw Failure { "Unknown option " + name };
        else if (++i < words.size())
            values[name].add (words[i]);
        else
            throw Failure { name + " needs a value" };
    }
}

double Options::number (const juce::String& name, double otherwise) const
{
    const double value = has (name) ? (*this)[name].getDoubleValue() : otherwise;

    // Text that is not a number reads as 0 and is refused here. Written as a negation, the test
    // refuses NaN as well, which "value <= 0.0" would let through.
    if (! (value > 0.0))
        throw Failure { name + " must be more than 0" };

    return value;
}
