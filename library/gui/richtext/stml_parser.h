#pragma once

class ZSTMLContainer;
class ZString;

// Reads markup and adds its items to the container. Broken syntax throws; unknown tags and attributes are
// ignored, and unknown names read as the first of their list.
//
//     b i s l1 l2 l3 l4 normal            fonts; a closing tag ends the latest, whichever it names
//     cd cred cgreen cblue clight cdark   colours, likewise
//     ci                                  inverted text
//     p                                   a paragraph: singleline, invert, fillalpha, fill
//     left center right justify           the same, and the alignment from here on; at first justified
//     tr                                  a row: height, padding, cellspaces, border, borderalpha
//     td                                  a cell: width, autosize, valign, padding, border, borderalpha,
//                                         invert, fillalpha, fill
//     li                                  a row with a bullet: size (1 to 3)
//     img                                 a picture in the text: icon, bitmap, number or id
//     hline                               a rule: size, color (a name), alpha, hspace, vspace
//     rectangle                           color, bordercolor
//     indicator                           color, bordercolor, value, min, max, middle
//     tagset                              makes the tags inside it one tag: name
//
// img, hline, rectangle and indicator also take width, height, align and valign. A size is in pixels, in
// percent ("50%") or the name of a metric. Colours, fillalpha and borderalpha are hexadecimal. The end of a
// line in the markup is a blank; "&#10;" begins a new line.
void ZParseSTML(const ZString& markup, ZSTMLContainer& document, bool singleLine);
