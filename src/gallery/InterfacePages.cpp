// Every widget, layout, picture and text style of the engine.
#include <cmath>
#include <cstdlib>

#include "engine/interface/Effects.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Shapes.h"
#include "engine/interface/Widgets.h"
#include "gallery/Cards.h"
#include "gallery/Pages.h"
#include "gallery/SampleTexts.h"
#include "localization/RtlTextHook.h"

namespace tovrik {

namespace {

Picture Checks() {
    return Pictures::Shape("Checks", [] {
        Pixels pixels(60, 40);
        for (int y = 0; y < pixels.height; ++y)
            for (int x = 0; x < pixels.width; ++x) {
                bool isDark = (x / 10 + y / 10) % 2 != 0;
                std::uint8_t* pixel = pixels.At(x, y);
                pixel[0] = isDark ? 230 : std::uint8_t(x * 4);
                pixel[1] = isDark ? 90 : std::uint8_t(y * 6);
                pixel[2] = isDark ? 60 : 200;
                pixel[3] = 255;
            }
        return pixels;
    });
}

void BuildLettersPage(Node* scene) {
    Canvas* canvas = AddCanvas(scene, "Canvas");
    Add<Image>(canvas, "Back", {.tint = Rgb(0x3D5A80)}, {.at = Fill(40)});
    Add<Label>(canvas, "Text", {.text = "Imite ce son ! 模仿声音 声をまねしよう Ñandú Жук", .size = 90},
               {.at = Fill(100)});
}

void BuildPicturesPage(Node* scene) {
    Cards cards(scene, {440, 310});
    auto add = [&cards](const char* title, ImageSettings settings) {
        return Add<Image>(cards.Next(title), "A", std::move(settings), {.at = Fill()});
    };
    add("simple", {.picture = Checks()});
    add("keeps its aspect", {.picture = Checks(), .aspect = Aspect::Keep});
    add("covers at 1 to 2", {.picture = Checks(), .aspect = Aspect::Cover, .ratio = 0.5f});
    add("nine-slice", {.picture = Shapes::Frame(40, 12), .tint = Accent});
    add("nine-slice, half border", {.picture = Shapes::RoundedBox(80), .tint = Accent, .borderScale = 0.5f});
    add("without centre", {.picture = Checks().With(10), .borderScale = 3, .drawsCentre = false});
    add("tiled", {.picture = Checks(), .tileScale = 1.5f});
    add("offset by a third", {.picture = Checks(), .offset = {0.33f, 0.33f}});
    add("filled from the left", {.picture = Checks(), .fill = 0.6f});
    add("filled clockwise", {.picture = Shapes::RoundedBox(110),
                             .tint = Accent,
                             .fill = 0.7f,
                             .from = FillFrom::TopClockwise,
                             .aspect = Aspect::Keep});
    Pixels wave(380, 200);
    for (int x = 0; x < wave.width; ++x)
        for (int y = 0, top = int(100 + 90 * std::sin(float(x) / 20) * std::sin(float(x) / 90)); y < wave.height; ++y)
            if (std::abs(y - 100) <= std::abs(top - 100)) std::fill_n(wave.At(x, y), 4, std::uint8_t(255));
    add("pixels", {.picture = Pictures::From(wave), .tint = Ink});
    Rect* group = cards.Next("group at half alpha");
    group->SetAlpha(0.5f);
    Add<Image>(group, "A", {.picture = Shapes::RoundedBox(40), .tint = Ink}, {.at = Fill()});
}

void BuildEffectsPage(Node* scene) {
    Cards cards(scene, {440, 310});
    auto box = [&cards](const char* title) {
        return Add<Image>(cards.Next(title), "Box", {.picture = Shapes::RoundedBox(30), .tint = Accent},
                          {.at = At(Align::Centre, {260, 140})});
    };
    box("drop shadow")->Also<Shadow>({.offset = {12, -12}});
    box("soft shadow")->Also<Shadow>({.kind = ShadowKind::Soft, .offset = {0, -10}, .blur = 24, .radius = 30});
    box("inner shadow")->Also<Shadow>({.kind = ShadowKind::Inset, .offset = {0, -8}, .blur = 12, .radius = 30});
    box("outline")->Also<Outline>({.colour = Ink, .width = 6});
    auto masked = [&cards](const char* title, const RectSettings& mask) {
        Rect* window = AddRect(cards.Next(title), "Mask", mask);
        Add<Image>(window, "Picture", {.picture = Checks()}, {.at = At(Align::Centre, {600, 400})});
    };
    masked("turned mask", {.at = {.sizeDelta = {220, 130}, .rotation = 20}, .clips = true});
    masked("round mask", {.at = {.sizeDelta = {200, 200}}, .clips = true, .clipRadius = 100});
    masked("soft edges", {.at = Fill(), .clips = true, .clipFade = {80, 0}});
    masked("soft all round", {.at = Fill(), .clips = true, .clipFade = {40, 40}});
}

void BuildWidgetsPage(Node* scene) {
    Cards cards(scene, {590, 310});
    auto button = [](Parent parent, const char* text, bool isUsable) {
        auto* row = Add<Row>(parent, text, {.padding = {32, 16}, .align = Align::Centre}, {.interactable = isUsable});
        row->Also<Image>({.picture = Shapes::RoundedBox(28), .tint = Accent});
        Add<Label>(row, "Text", {.text = text, .size = 34, .bold = true});
        row->Also<Button>();
    };
    auto* buttons = Add<Column>(cards.Next("buttons"), "Buttons", {.spacing = 20, .align = Align::Top}, {.at = Fill()});
    button(buttons, "Play", true);
    button(buttons, "Not now", false);

    auto* toggles = Add<Row>(cards.Next("toggles"), "Toggles", {.spacing = 30, .align = Align::Centre}, {.at = Fill()});
    for (bool isOn : {true, false}) {
        auto* toggle = Add<Toggle>(toggles, "Toggle", {.isOn = isOn}, {.minimum = {90, 90}});
        toggle->Also<Image>({.picture = Shapes::Frame(20, 6), .tint = Ink});
        Add<Image>(toggle->mark, "Mark", {.picture = Shapes::RoundedBox(12), .tint = Accent}, {.at = Fill(18)});
    }

    Rect* sliders = cards.Next("slider");
    auto* slider =
        Add<Slider>(sliders, "Slider", {.value = 0.65f, .handleWidth = 50}, {.at = At(Align::Centre, {480, 50})});
    slider->Also<Image>({.picture = Shapes::RoundedBox(25), .tint = Rgb(0xD8DCE8)});
    slider->fill->Also<Image>({.picture = Shapes::RoundedBox(25), .tint = Accent});
    slider->handle->Also<Image>({.picture = Shapes::RoundedBox(25), .tint = Ink});

    auto* fields =
        Add<Column>(cards.Next("input fields"), "Fields", {.spacing = 16, .expand = Axes::Width}, {.at = Fill()});
    for (const char* text : {"", "too long to fit, so it follows the caret to its end", "A text that is selected"}) {
        auto* field = Add<InputField>(fields, "Field", {}, {.minimum = {.height = 62}});
        field->Also<Image>({.picture = Shapes::RoundedBox(12), .tint = Rgb(0xD8DCE8)});
        field->label->SetColour(Ink);
        field->placeholder->Edit()->text = "Your name";
        field->placeholder->SetColour(Quiet);
        field->SetText(text);
        field->Focus();
        if (text[0] == 'A') field->SelectAll();
    }

    auto* choice = Add<DropDown>(cards.Next("drop-down"), "Choice",
                                 {.options = {"Easy", "Normal", "Hard"}, .chosen = 1, .rowHeight = 50},
                                 {.at = Strip(Align::Top, 60)});
    choice->Also<Image>({.picture = Shapes::RoundedBox(12), .tint = Rgb(0xD8DCE8)});
    choice->caption->SetColour(Ink);
    choice->Open();

    auto* list = Add<ScrollView>(cards.Next("scroll view, elastic"), "List", {.isElastic = true},
                                 {.at = Fill(), .clipFade = {0, 30}});
    list->content->Also<Column>({.spacing = 8, .expand = Axes::Width});
    for (int i = 1; i <= 12; ++i) {
        auto* row = Add<Row>(list->content, "Row", {.padding = {16, 8}});
        row->Also<Image>({.picture = Shapes::RoundedBox(12), .tint = Rgb(0xD8DCE8)});
        Add<Label>(row, "Name", {.text = "Player " + std::to_string(i), .size = 30, .colour = Ink});
    }
    list->SetPosition({0, 100});
}

void BuildLayoutsPage(Node* scene) {
    Cards cards(scene, {590, 310});
    auto fill = [](Part* layout, std::initializer_list<Vec2> sizes, float flexible = Unset) {
        for (int i = 0; Vec2 size : sizes) {
            Rect* box = AddRect(layout, "Box",
                                {.at = {.sizeDelta = size},
                                 .preferred = {size.x, size.y},
                                 .flexible = {.width = i == 1 ? flexible : Unset}});
            box->Also<Image>({.picture = Shapes::RoundedBox(8), .tint = i++ == 1 ? Accent : Ink});
        }
    };
    const RectSettings whole{.at = Fill()};
    fill(Add<Row>(cards.Next("row"), "R", {.spacing = 10}, whole), {{80, 60}, {140, 90}, {60, 120}});
    fill(Add<Row>(cards.Next("row, centred, second is flexible"), "R", {.spacing = 10, .align = Align::Centre}, whole),
         {{80, 60}, {100, 90}, {60, 120}}, 1);
    fill(Add<Row>(cards.Next("row, all expand"), "R", {.spacing = 10, .expand = Axes::Both}, whole),
         {{80, 60}, {140, 90}, {60, 120}});
    fill(Add<Row>(cards.Next("row, sizes left alone, bottom right"), "R",
                  {.spacing = 10, .align = Align::BottomRight, .control = Axes::None}, whole),
         {{80, 60}, {140, 90}, {60, 120}});
    fill(Add<Column>(cards.Next("column"), "C", {.spacing = 10, .align = Align::Top}, whole),
         {{280, 50}, {140, 60}, {360, 40}});
    fill(Add<Grid>(cards.Next("grid"), "G", {.cell = {110, 60}, .spacing = {12, 12}, .align = Align::Top}, whole),
         {{}, {}, {}, {}, {}, {}, {}, {}, {}});
}

void BuildLanguagesPage(Node* scene) {
    RtlTextHook::Install();
    Cards cards(scene, {590, 310});
    const struct {
        const char *language, *text;
    } texts[] = {
        {"English", "Listen to the sound, then <b>imitate it</b> as well as you can!"},
        {"Français", "Écoute le son, puis <b>imite-le</b> du mieux que tu peux !"},
        {"Deutsch", "Hör dir das Geräusch an und <b>ahme es nach</b>, so gut du kannst!"},
        {"العربية", "استمع إلى الصوت، ثم <b>قلّده</b> بأفضل ما <color=#FF8A3D>تستطيع!</color>"},
        {"中文", "听声音，然后<b>尽力模仿</b>它！<size=70%>大家都会听到你的声音。</size>"},
        {"日本語", "音を聞いて、できるだけ上手に<b>まねしてね</b>！<color=#FF8A3D>がんばって。</color>"},
        {"Polski", "Posłuchaj dźwięku i <b>naśladuj go</b> najlepiej, jak potrafisz! Zażółć gęślą jaźń."},
        {"Português", "Ouça o som e <b>imite-o</b> o melhor que puder! Não tenha vergonha, é diversão."},
        {"Español", "Escucha el sonido e <b>imítalo</b> lo mejor que puedas. ¡Ñandú, pingüino, acción!"},
    };
    for (const auto& t : texts)
        Add<Label>(cards.Next(t.language), "Text", {.text = t.text, .size = 64, .smallest = 20, .colour = Ink},
                   {.at = Fill()});
}

void BuildArabicPage(Node* scene) {
    RtlTextHook::Install();
    Cards cards(scene, {590, 200});
    const std::pair<const char*, const char*> texts[] = {
        {"letters", "بسم الله، لا إله، الأصوات المضحكة"},
        {"marks above letters", "قلّد الصَّوتَ جيّدًا"},
        {"numbers", "الجولة 3 من 10 عند 12:30 بنسبة 25%"},
        {"Arabic digits", "الجولة ٢٥ من ١٢٠ بنسبة ٩٫٥"},
        {"brackets", "الفريق (الأزرق) يفوز [مجددًا] «أحسنتم»"},
        {"Latin words", "انضم إلى Discord server الآن!"},
        {"in an English text", "Player محمد (الأول) won 25 points"},
        {"number first", "\u061C2 يوم 5 ساعات"},
        {"number inside a name", "Room قاعة 42 الكبرى is open"},
        {"several lines", "ابدأ الجولة الآن عندما تكون مستعدًا، ثم اضغط على الزر الأحمر الكبير"},
    };
    for (const auto& [title, text] : texts)
        Add<Label>(cards.Next(title), "Text", {.text = text, .size = 52, .smallest = 20, .colour = Ink},
                   {.at = Fill()});
}

// "gallery Writing 3": the third field has the focus.
void BuildWritingPage(Node* scene) {
    LoadSampleTexts();
    Cards cards(scene, {590, 200});
    const struct {
        const char *title, *hint, *text;
        std::string composed{};
        bool isSelected = false;
    } fields[] = {
        {"Arabic hint", "أدخل رمز الطاولة", ""},          {"Arabic with a Latin name", "", "سلام Bob كيف الحال"},
        {"selected", "", "سلام Bob كيف الحال", "", true}, {"Japanese, composing", "", "音を", "まねしてね"},
        {"Chinese, composing", "", "听声音", "ran'hou"},  {"English", "Your name", "Ann"},
    };
    const std::size_t focused = GalleryArguments.empty() ? 1 : std::size_t(std::atoi(GalleryArguments[0].c_str()));
    std::size_t number = 0;
    for (const auto& f : fields) {
        auto* field =
            Add<InputField>(cards.Next(f.title), "Field", {.caretColour = Accent, .caretWidth = 4, .caretBlink = 0},
                            {.at = Strip(Align::Centre, 70)});
        field->Also<Image>({.picture = Shapes::RoundedBox(12), .tint = Rgb(0xD8DCE8)});
        field->label->SetColour(Ink);
        field->placeholder->Edit()->text = f.hint;
        field->placeholder->SetColour(Quiet);
        field->SetText(f.text);
        if (++number == focused) field->Focus();
        if (f.isSelected) field->Select(2, 12);
        if (!f.composed.empty()) field->Compose(f.composed, f.composed.size());
    }
    for (float width : {520.0f, 330.0f, 240.0f})
        Add<Label>(cards.Next("wrapped"), "Text", {.text = "أضف 2500 RokiBucks إلى الطاولة", .size = 36, .colour = Ink},
                   {.at = At(Align::TopRight, {width, 140})});
    Add<Label>(cards.Next("as Chinese, or as Japanese with --language ja"), "Text",
               {.text = "直 骨 角 海 令。", .size = 64, .colour = Ink}, {.at = Fill()});
}

void BuildTextStylesPage(Node* scene) {
    Cards cards(scene, {440, 310});
    Pictures::SetSprite("checks", Checks());
    auto add = [&cards](const char* title, LabelSettings settings) {
        if (settings.colour == Colour()) settings.colour = Ink;
        Add<Label>(cards.Next(title), "Text", std::move(settings), {.at = Fill()});
    };
    const std::string words = "The quick brown fox jumps over the lazy dog and runs away";
    add("outline", {.text = "Outline",
                    .size = 80,
                    .colour = Accent,
                    .bold = true,
                    .align = Align::Centre,
                    .outline = {.colour = Ink, .width = 0.09f}});
    add("underlay as shadow", {.text = "Shadow",
                               .size = 80,
                               .colour = Accent,
                               .bold = true,
                               .align = Align::Centre,
                               .underlay = {.colour = Rgb(0x000000, 0.6f), .offset = {0.06f, -0.06f}}});
    add("underlay as glow", {.text = "Glow",
                             .size = 80,
                             .colour = Paper,
                             .bold = true,
                             .align = Align::Centre,
                             .outline = {.colour = Ink, .width = 0.04f},
                             .underlay = {.colour = Accent, .grow = 0.06f, .blur = 0.16f}});
    add("marks", {.text = "<b>bold</b> <i>italic</i> <b><i>both</i></b> <size=50%>half</size> <size=60>sixty</size> "
                          "<color=red>red</color> <alpha=#60>pale</alpha> <sprite name=\"checks\"> 1 < 2"});
    add("ellipsis, one line", {.text = words, .align = Align::Left, .wrap = false, .ellipsis = true});
    add("ellipsis, lines", {.text = words + ", " + words + ", " + words, .size = 44, .ellipsis = true});
    add("automatic size", {.text = words + ", " + words, .size = 90, .smallest = 12});
    add("justified", {.text = words + ", " + words, .size = 28, .justified = true});
    add("letter and line spacing", {.text = "Spaced letters\nand lines", .letterSpacing = 0.15f, .lineSpacing = 1.5f});
    add("bottom right, margins", {.text = "In the corner,\nalmost", .align = Align::BottomRight, .margins = 20});
    add("small", {.text = words + ". 听声音 声をまね.", .size = 18});
    Rect* turned = cards.Next("turned");
    Add<Label>(
        turned, "Text",
        {.text = "Turned text", .size = 56, .colour = Accent, .bold = true, .align = Align::Centre, .wrap = false},
        {.at = {.sizeDelta = {400, 80}, .rotation = 20}});
}

}  // namespace

std::vector<GalleryPage> InterfacePages() {
    return {
        {"Letters", BuildLettersPage},   {"PlainWidgets", BuildWidgetsPage},  {"Layouts", BuildLayoutsPage},
        {"Pictures", BuildPicturesPage}, {"Effects", BuildEffectsPage},       {"Languages", BuildLanguagesPage},
        {"Arabic", BuildArabicPage},     {"TextStyles", BuildTextStylesPage}, {"Writing", BuildWritingPage, 0.5, 1},
    };
}

}  // namespace tovrik
