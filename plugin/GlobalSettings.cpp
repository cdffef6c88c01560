// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/GlobalSettings.h"

namespace halcyne
{

namespace
{
// Keeps the user's preferences in one XML file that all instances share. The numeric settings are
// read from it once, when a GlobalSettings is built, and then live in atomics, while the preset
// author is read from the file again on every call. A write goes through an OpenFile, which tries
// for the lock before it reads the file, changes its own values and saves, so what others have
// stored meanwhile is kept. The window size is the exception: it waits in memory until
// saveWindowSize().
constexpr int lockTimeoutMilliseconds = 250;
constexpr int longestAuthorName = 64;

juce::File getUserFile()
{
    return GlobalSettings::getMakerFolder().getChildFile ("Halcyne.settings");
}

juce::PropertiesFile::Options getFileOptions()
{
    juce::PropertiesFile::Options options;
    options.storageFormat = juce::PropertiesFile::storeAsXML;
    options.millisecondsBeforeSaving = -1; // only when told to
    return options;
}
} // namespace

//==============================================================================
/** The file as it is on disk now, locked against all other instances. When the lock cannot be had in time, the work
    goes on without it. */
class GlobalSettings::OpenFile
{
public:
    // Members are built in the order of their declaration: lock, locked, values. The file must be
    // read after the attempt to lock, so keep that order.
    explicit OpenFile (const juce::File& path) : locked (lock.enter (lockTimeoutMilliseconds)), values (path, getFileOptions()) {}

    ~OpenFile()
    {
        if (locked)
            lock.exit();
    }

    juce::PropertySet& getValues() noexcept { return values; }

    /** Keeps a damaged file beside the new one. */
    void save()
    {
        // Nothing is written when no value has changed. A missing file counts as valid; one that
        // cannot be parsed is moved away first, and if that fails, it stays as it is and the
        // change is not stored.
        if (values.needsToBeSaved() && (values.isValidFile() || setAside (values.getFile())))
            values.save();

        // The destructor of PropertiesFile saves what is still marked as changed. After a failed
        // or refused save, that would try again once the lock is released, and could overwrite the
        // damaged file.
        values.setNeedsToBeSaved (false);
    }

private:
    static bool setAside (const juce::File& file)
    {
        return file.moveFileTo (file.getSiblingFile (file.getFileName() + ".damaged").getNonexistentSibling());
    }

    juce::InterProcessLock lock { "BrontexHalcyneSettings" };
    const bool locked;
    juce::PropertiesFile values;

    JUCE_DECLARE_NON_COPYABLE (OpenFile)
};

//==============================================================================
juce::File GlobalSettings::getMakerFolder()
{
    auto folder = juce::File::getSpecialLocation (juce::File::userApplicationDataDirectory);

#if JUCE_MAC
    // On macOS the framework returns the user's Library folder, one level above the usual place.
    folder = folder.getChildFile ("Application Support");
#endif

    return folder.getChildFile (manufacturerName);
}

GlobalSettings& GlobalSettings::instance (Edition edition)
{
    if (edition == Edition::instrument)
    {
        static GlobalSettings ofInstrument (getUserFile(), Edition::instrument);
        return ofInstrument;
    }

    static GlobalSettings ofEffect (getUserFile(), Edition::effect);
    return ofEffect;
}

GlobalSettings::GlobalSettings (const juce::File& file, Edition e) : path (file), edition (e)
{
    OpenFile open (path);
    // Comes before the loop, so that a value found under an old key is already there under the new
    // one.
    migrateOldKeys (open);

    for (auto* setting : settings)
    {
        const auto stored = open.getValues().getValue (getKey (*setting));

        // A missing key gives an empty text, which would read as 0. Without a digit the default
        // stays: for the voice cap, nothing stored leaves 16, while "40" becomes 32.
        if (stored.containsAnyOf ("0123456789"))
            setting->value = juce::jlimit (setting->minimum, setting->maximum, stored.getIntValue());
    }
}

/** Keys had no prefix when there was only one edition. */
void GlobalSettings::migrateOldKeys (OpenFile& open) const
{
    auto& values = open.getValues();

    // A key with a prefix wins over the old one. The old key is left in place, so that the other
    // edition can still copy it.
    for (const auto* setting : settings)
        if (! values.containsKey (getKey (*setting)) && values.containsKey (setting->key))
            values.setValue (getKey (*setting), values.getValue (setting->key));

    open.save();
}

void GlobalSettings::change (Setting& setting, int value)
{
    setting.value = juce::jlimit (setting.minimum, setting.maximum, value);

    OpenFile open (path);
    open.getValues().setValue (getKey (setting), setting.value.load());
    open.save();
}

juce::String GlobalSettings::getKey (const Setting& setting) const
{
    return juce::String (identityOf (edition).settingsPrefix) + setting.key;
}

//==============================================================================
juce::String GlobalSettings::getPresetAuthor() const
{
    // The temporary lives to the end of the statement, so the lock is held until the value has
    // been read.
    return OpenFile (path).getValues().getValue ("presetAuthor");
}

void GlobalSettings::setPresetAuthor (const juce::String& name)
{
    OpenFile open (path);
    open.getValues().setValue ("presetAuthor", name.substring (0, longestAuthorName));
    open.save();
}

//==============================================================================
juce::String GlobalSettings::getWindowKey (const char* dimension) const
{
    // Here the edition is a suffix, as in "winW_inst", unlike the prefix from getKey().
    return juce::String (dimension) + (edition == Edition::instrument ? "_inst" : "_fx");
}

juce::Point<int> GlobalSettings::getWindowSize (juce::Point<int> fallback) const
{
    if (windowSize.has_value())
        return *windowSize;

    OpenFile open (path);
    return { open.getValues().getIntValue (getWindowKey ("winW"), fallback.x),
             open.getValues().getIntValue (getWindowKey ("winH"), fallback.y) };
}

void GlobalSettings::setWindowSize (juce::Point<int> size)
{
    windowSize = size;
    windowSizeUnsaved = true;
}

void GlobalSettings::saveWindowSize()
{
    // Clears the mark, so a second call without a new size leaves the disk alone. The mark is only
    // set together with windowSize, which therefore holds a value below.
    if (! std::exchange (windowSizeUnsaved, false))
        return;

    OpenFile open (path);
    open.getValues().setValue (getWindowKey ("winW"), windowSize->x);
    open.getValues().setValue (getWindowKey ("winH"), windowSize->y);
    open.save();
}

} // namespace halcyne
