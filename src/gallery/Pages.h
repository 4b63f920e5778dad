// The gallery's pages: panels and scenes shown on their own, for a look at them and for the picture tests.
#pragma once
#include <string>
#include <vector>

namespace tovrik {

class Node;

struct GalleryPage {
    std::string name;
    void (*build)(Node* scene);
    double seconds = 0.5;  // that pass before the picture is taken
    int arguments = 0;     // the most that it takes, between its name and the picture's file
};

const std::vector<GalleryPage>& GalleryPages();
inline std::vector<std::string> GalleryArguments;  // of the page that is shown

}  // namespace tovrik
