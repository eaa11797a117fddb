#include "editor/frame/editor_listener.h"

#include "editor/frame/editor_frame.h"

ZEditorListener::ZEditorListener(ZEditorFrame& editorFrame) : frame(editorFrame), shell(frame.shell) {
    frame.listeners.Add(this);
}

ZEditorListener::~ZEditorListener() {
    std::erase(frame.listeners, this);
}
