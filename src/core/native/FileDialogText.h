// What the systems' file dialogs are given and what they answer, as text.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

// Windows: pairs of label and patterns, each ended by a NUL, the list by one more.
std::string WindowsFilter(const std::string& label, const std::vector<std::string>& extensions);
// The selection lies in the buffer as texts ended by NULs, up to an empty one: one path, or a folder and names in it.
std::vector<std::string> ReadWindowsSelection(std::u16string_view buffer);

// macOS: a script that asks for files and answers one path a line.
std::string MacScript(const std::string& title, const std::vector<std::string>& extensions);

// Linux: the arguments of zenity, which answers one path a line.
std::vector<std::string> ZenityArguments(const std::string& title, const std::string& label,
                                         const std::vector<std::string>& extensions);

std::vector<std::string> ReadLines(std::string_view output);  // trimmed, without empty ones

}  // namespace tovrik
