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
};

const std::vector<GalleryPage>& GalleryPages();

}  // namespace tovrik
