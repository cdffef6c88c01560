// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/GlobalSettings.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
class GlobalSettingsTest : public testing::Test
{
protected:
    // This names a file without creating it, so a test starts with no settings unless it writes
    // some. The file is deleted along with the fixture.
    juce::TemporaryFile temporary { ".settings" };
    const juce::File file = temporary.getFile();

    // Writes the XML layout of a JUCE properties file by hand, which lets a test put in keys and
    // values that the setters would not produce.
    void write (const juce::StringPairArray& values)
    {
        juce::XmlElement xml ("PROPERTIES");

        for (const auto& key : values.getAllKeys())
        {
            auto* value = xml.createNewChildElement ("VALUE");
            value->setAttribute ("name", key);
            value->setAttribute ("val", values[key]);
        }

        xml.writeTo (file);
    }
};

TEST_F (GlobalSettingsTest, keepsTheEditionsApartInOneFile)
{
    // Both objects are open on the same file at once, so a save by one must not drop what the
    // other has written.
    GlobalSettings instrument (file, Edition::instrument), effect (file, Edition::effect);
    EXPECT_FALSE (instrument.getVisIn());
    EXPECT_TRUE (effect.getVisIn());

    instrument.setBgPhotoSet (3);
    effect.setBgPhotoSet (1);
    instrument.setWindowSize ({ 1400, 900 });
    // Setting the window size and saving it are separate steps, unlike the other settings here,
    // which are stored by their setters.
    instrument.saveWindowSize();
    effect.setPresetAuthor (juce::String::repeatedString ("x", 80));

    // New objects have to read the file, so these checks see what was saved and not what the first
    // pair remembers.
    const GlobalSettings laterInstrument (file, Edition::instrument), laterEffect (file, Edition::effect);
    EXPECT_EQ (laterInstrument.getBgPhotoSet(), 3);
    EXPECT_EQ (laterEffect.getBgPhotoSet(), 1);
    EXPECT_EQ (laterInstrument.getWindowSize ({ 1, 2 }), juce::Point (1400, 900));
    // The argument is the fallback. The effect never saved a size, so it gets 1 by 2 back.
    EXPECT_EQ (laterEffect.getWindowSize ({ 1, 2 }), juce::Point (1, 2));
    // The author is shared: the effect wrote 80 letters, and the instrument reads them cut to 64.
    EXPECT_EQ (laterInstrument.getPresetAuthor().length(), 64);
}

TEST_F (GlobalSettingsTest, takesOverKeysWithoutPrefixAndLimitsWhatItReads)
{
    write ([] {
        juce::StringPairArray values;
        values.set ("globalModPanel", "0");
        values.set ("visXfm", "0");
        values.set ("inst_visXfm", "1");
        values.set ("inst_globalVoiceCap", "99");
        values.set ("inst_globalBgPhotoSet", "nothing");
        return values;
    }());

    const GlobalSettings settings (file, Edition::instrument);
    EXPECT_FALSE (settings.getModPanel());
    // With both keys present the prefixed one wins, so 1 beats the plain 0.
    EXPECT_TRUE (settings.getVisXfm());
    // A number beyond the range is brought to its limit, 99 to 32, and text that is no number
    // reads as 0.
    EXPECT_EQ (settings.getVoiceCap(), 32);
    EXPECT_EQ (settings.getBgPhotoSet(), 0);
    // The plain key was also copied to its prefixed name on disk, although no setter was called.
    EXPECT_TRUE (file.loadFileAsString().contains ("inst_globalModPanel"));
}

TEST_F (GlobalSettingsTest, keepsADamagedFileBesideTheNewOne)
{
    // The text breaks off inside an attribute, so it can't be parsed as XML.
    file.replaceWithText ("<PROPERTIES><VALUE name=\"presetAuth");

    GlobalSettings settings (file, Edition::effect);
    EXPECT_TRUE (settings.getBgSpace());
    settings.setBgSpace (false);

    EXPECT_FALSE (GlobalSettings (file, Edition::effect).getBgSpace());

    const auto kept = file.getSiblingFile (file.getFileName() + ".damaged");
    EXPECT_TRUE (kept.loadFileAsString().endsWith ("presetAuth"));
    // The fixture's temporary file doesn't cover this second file, so the test removes it itself.
    kept.deleteFile();
}

#if JUCE_LINUX
TEST (GlobalSettings, liveInTheUsersConfigurationFolder)
{
    GlobalSettings::instance (Edition::effect).setPresetAuthor ("Ada");
    EXPECT_TRUE (juce::File ("~/.config/Brontex/Halcyne.settings").loadFileAsString().contains ("Ada"));
    // The other edition's instance sees the author at once, although the effect's instance wrote
    // it.
    EXPECT_EQ (GlobalSettings::instance (Edition::instrument).getPresetAuthor(), "Ada");
}
#endif
} // namespace
