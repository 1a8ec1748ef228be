#pragma once

// The compact form of a tree-node file: this mark, a version byte (1: texts in code page 1252,
// 2: UTF-16), the root node, and the CRC-32 of all that, lowest byte first.
//
//   node  = label, text of the value, count of children, children
//   label = 0 and a text seen for the first time, or n for the n-th such label
//   text  = count of bytes, bytes
//
// Counts have seven bits a byte, the lowest first; bit 0 says that another byte follows.
constexpr unsigned char kTypedTreeMark[] = {0x0E, 'V', 'T', 'R', 'E', 'E', 0};
