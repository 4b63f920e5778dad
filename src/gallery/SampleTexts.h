// The game's texts for pages: in the language after "--language", else in English, at once.
#pragma once

namespace tovrik {

void LoadSampleTexts();

}  // namespace tovrik
