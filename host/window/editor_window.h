#pragma once

#include "gui/display/connection.h"
#include "host/plugin.h"

// A window of the host with the editor of a plug-in in it.
class ZHostWindow {
public:
    // Throws when there is no display, or nothing to show.
    explicit ZHostWindow(ZHostedPlugin& hostedPlugin);
    ~ZHostWindow();

    // Handles the events of the window and of the editor. False when the user has closed the window.
    bool Serve();
    void Resize(int width, int height);
    xcb_window_t GetId() const { return window; }

private:
    void FollowOwnSize();
    void Configure(xcb_window_t target, ZHostedPlugin::EditorSize size) const;

    ZHostedPlugin& plugin;
    const ZConnection connection;
    const xcb_window_t window;
    ZHostedPlugin::EditorSize editorSize;
};

// Returns when the user has closed it.
void ZShowEditor(ZHostedPlugin& plugin);
