#pragma once

#include <initializer_list>

class ZXMLItem;

// For ZControl::DescribeUsage. Both translate their texts.

// The name of the kind of control, and a sentence about it.
void ZDescribeControl(ZXMLItem& item, const char* name, const char* description);
// Each line describes one way to use the control; <control> marks what the user does.
void ZAddUsageLines(ZXMLItem& item, std::initializer_list<const char*> lines);
