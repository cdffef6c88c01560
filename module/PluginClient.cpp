// SPDX-License-Identifier: AGPL-3.0-or-later
// One VST3 module: the framework's wrapper around a processor of one edition.
// HALCYNE_IS_INSTRUMENT is set by the build, to 1 or 0.
#include "processor/CreateProcessor.h"

// Configures JUCE's VST3 wrapper for one edition, chosen at compile time, and gives it the
// processor to wrap.
static constexpr auto moduleEdition = HALCYNE_IS_INSTRUMENT ? halcyne::Edition::instrument : halcyne::Edition::effect;
static constexpr auto moduleIdentity = halcyne::identityOf (moduleEdition);

// These macros must stand before the include below, whose source reads them as it is compiled.
#define JucePlugin_Build_VST3 1
// Passes on the build's plain 1 or 0, since the preprocessor can't evaluate a constexpr value in a
// condition.
#define JucePlugin_IsSynth HALCYNE_IS_INSTRUMENT
#define JucePlugin_WantsMidiInput HALCYNE_IS_INSTRUMENT
#define JucePlugin_ProducesMidiOutput 0
#define JucePlugin_EditorRequiresKeyboardFocus 0
#define JucePlugin_Name moduleIdentity.name
#define JucePlugin_Manufacturer halcyne::manufacturerName
#define JucePlugin_ManufacturerWebsite ""
#define JucePlugin_ManufacturerEmail ""
#define JucePlugin_ManufacturerCode halcyne::manufacturerCode
#define JucePlugin_PluginCode moduleIdentity.pluginCode
#define JucePlugin_VSTUniqueID JucePlugin_PluginCode
#define JucePlugin_VersionString halcyne::productVersion
#define JucePlugin_VersionCode 0x21130
#define JucePlugin_Vst3Category moduleIdentity.vst3Category

#include <juce_audio_plugin_client/juce_audio_plugin_client_VST3.cpp>

// The wrapper calls this for a new processor and takes ownership of the returned pointer.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return halcyne::createProcessor (moduleEdition);
}
