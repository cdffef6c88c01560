// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/VanishedWindows.h"

#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include <juce_gui_basics/juce_gui_basics.h>

#if JUCE_LINUX
    #include <dlfcn.h>
    #include <xcb/xcb.h>

namespace halcyne
{

namespace
{
/** Looked for at run time, as the framework does with Xlib. The library stays open: the last moment to close it would be while
    this module is being unloaded. */
template <typename Function>
Function* find (const char* libraryName, const char* name)
{
    auto* const library = dlopen (libraryName, RTLD_NOW);
    return library != nullptr ? reinterpret_cast<Function*> (dlsym (library, name)) : nullptr;
}

/** What we need of the library below Xlib, which returns the errors of a question to whoever asks. */
struct Xcb
{
    using GetConnection = xcb_connection_t*(Display*);
    GetConnection* const getConnection = find<GetConnection> ("libX11-xcb.so.1", "XGetXCBConnection");
    decltype (xcb_query_tree)* const queryTree = find<decltype (xcb_query_tree)> ("libxcb.so.1", "xcb_query_tree");
    decltype (xcb_query_tree_reply)* const queryTreeReply = find<decltype (xcb_query_tree_reply)> ("libxcb.so.1", "xcb_query_tree_reply");

    bool isAvailable() const { return getConnection != nullptr && queryTree != nullptr && queryTreeReply != nullptr; }
};

const Xcb& getXcb()
{
    static const Xcb xcb;
    return xcb;
}

template <typename Data>
using Allocated = std::unique_ptr<Data, decltype (&std::free)>;

/** Does what XQueryTree() does, but fails in silence. */
Status queryTree (Display* display, Window window, Window* root, Window* parent, Window** children, unsigned int* numChildren)
{
    const auto& xcb = getXcb();
    auto* connection = xcb.getConnection (display);
    xcb_generic_error_t* error = nullptr;
    const Allocated<xcb_query_tree_reply_t> reply (
        xcb.queryTreeReply (connection, xcb.queryTree (connection, static_cast<xcb_window_t> (window)), &error), &std::free);
    const Allocated<xcb_generic_error_t> unheard (error, &std::free);

    if (reply == nullptr)
        return 0;

    *root = reply->root;
    *parent = reply->parent;
    *numChildren = reply->children_len;
    *children = static_cast<Window*> (std::malloc (sizeof (Window) * reply->children_len)); // the caller frees it
    std::copy_n (reinterpret_cast<const xcb_window_t*> (reply.get() + 1), reply->children_len, *children);
    return 1;
}
} // namespace

void allowForVanishedWindows()
{
    if (juce::XWindowSystem::getInstance()->getDisplay() != nullptr && getXcb().isAvailable())
        juce::X11Symbols::getInstance()->xQueryTree = queryTree;
}

} // namespace halcyne
#else
void halcyne::allowForVanishedWindows() {}
#endif
