#include "services/backend/Form.h"

#include <algorithm>

namespace tovrik::standin {

namespace {

// What follows `name` in a header, as in `; name="pack"`; empty where it isn't there.
std::string ValueOf(std::string_view header, std::string_view name) {
    const std::size_t at = header.find(name);
    if (at == std::string_view::npos) return {};
    header.remove_prefix(at + name.size());
    return std::string(header.substr(0, header.find('"')));
}

}  // namespace

void ReadForm(std::string_view form, std::string_view type, BackendRequest& request) {
    constexpr std::size_t LongestBoundary = 70;  // as the format has it
    constexpr int MostParts = 100;
    std::string unquoted(type);
    std::erase(unquoted, '"');
    const std::string boundary = ValueOf(unquoted, "boundary=");
    if (boundary.empty() || boundary.size() > LongestBoundary) return;

    const std::string end = "\r\n--" + boundary;
    form.remove_prefix(std::min(form.find("--" + boundary), form.size()));
    form.remove_prefix(std::min(end.size() - 2, form.size()));
    for (int i = 0; i < MostParts && form.starts_with("\r\n"); ++i) {
        const std::size_t begin = form.find("\r\n\r\n");
        if (begin == std::string_view::npos) return;
        const std::string_view header = form.substr(0, begin);
        form.remove_prefix(begin + 4);
        const std::size_t length = form.find(end);
        if (length == std::string_view::npos) return;
        const std::string_view content = form.substr(0, length);
        form.remove_prefix(length + end.size());

        const std::string name = ValueOf(header, " name=\""), file = ValueOf(header, " filename=\"");
        if (file.empty()) {
            request.fields.emplace(name, content);
        } else if (request.files.empty()) {  // a call brings one, and looking into it takes a while
            request.files.emplace(
                name, BackendFile{.name = file, .bytes = std::string(content), .pack = ReadPackArchive(content)});
        }
    }
}

}  // namespace tovrik::standin
