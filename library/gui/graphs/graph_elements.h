#pragma once

// Makes "grapheditor" and "signalgeneratoreditor" known to markup.
void ZRegisterGraphElements();
