#include "core/native/FileDialogText.h"

#include "engine/base/Text.h"

namespace tovrik {

namespace {

constexpr std::string_view AllFiles = "Tous les fichiers (*.*)";

std::string Patterns(const std::vector<std::string>& extensions, std::string_view separator) {
    std::vector<std::string> patterns;
    patterns.reserve(extensions.size());
    for (const std::string& extension : extensions) patterns.push_back("*." + extension);
    return Join(patterns, separator);
}

bool IsAll(const std::vector<std::string>& extensions) { return extensions.size() == 1 && extensions[0] == "*"; }

}  // namespace

std::string WindowsFilter(const std::string& label, const std::vector<std::string>& extensions) {
    const std::string patterns = Patterns(extensions, ";");
    std::string filter = label;
    filter.append(" (").append(patterns).append(")").push_back('\0');
    filter.append(patterns).push_back('\0');
    filter.append(AllFiles).push_back('\0');
    filter.append("*.*").append(2, '\0');
    return filter;
}

std::vector<std::string> ReadWindowsSelection(std::u16string_view buffer) {
    std::vector<std::string> texts;
    while (!buffer.empty() && buffer.front() != 0) {
        const std::size_t end = std::min(buffer.find(u'\0'), buffer.size());
        texts.push_back(FromUtf16(buffer.substr(0, end)));
        buffer.remove_prefix(std::min(end + 1, buffer.size()));
    }
    if (texts.size() < 2) return texts;
    std::string folder = std::move(texts.front());
    if (!folder.ends_with('\\')) folder += '\\';  // the root of a drive has one already
    texts.erase(texts.begin());
    for (std::string& name : texts) name.insert(0, folder);
    return texts;
}

std::string MacScript(const std::string& title, const std::vector<std::string>& extensions) {
    // Neither a quote nor a backslash may end the quoted text early.
    const auto quoted = [](const std::string& text) {
        return '"' + ReplaceAll(ReplaceAll(text, "\\", "\\\\"), "\"", "'") + '"';
    };
    std::string types;
    if (!IsAll(extensions)) {
        std::vector<std::string> list;
        list.reserve(extensions.size());
        for (const std::string& extension : extensions) list.push_back(quoted(extension));
        types = " of type {" + Join(list, ", ") + "}";
    }
    return "set chosen to choose file with prompt " + quoted(title) + types +
           " with multiple selections allowed\n"
           "set out to \"\"\n"
           "repeat with f in chosen\n"
           "set out to out & POSIX path of f & linefeed\n"
           "end repeat\n"
           "return out";
}

std::vector<std::string> ZenityArguments(const std::string& title, const std::string& label,
                                         const std::vector<std::string>& extensions) {
    std::vector<std::string> arguments = {"--file-selection", "--multiple", "--separator=\n", "--title=" + title};
    if (!IsAll(extensions))  // a bar parts the label from the patterns
        arguments.push_back("--file-filter=" + ReplaceAll(label, "|", "/") + " | " + Patterns(extensions, " "));
    arguments.push_back("--file-filter=" + std::string(AllFiles) + " | *");
    return arguments;
}

std::vector<std::string> ReadLines(std::string_view output) {
    std::vector<std::string> lines;
    for (const std::string& line : Split(output, '\n'))
        if (!IsBlank(line)) lines.emplace_back(Trim(line));
    return lines;
}

}  // namespace tovrik
