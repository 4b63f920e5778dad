#include "core/lent/LentSounds.h"

#include <cmath>

#include "audio/TakeCodec.h"
#include "engine/base/Binary.h"
#include "engine/base/Log.h"
#include "tests/FakeNetwork.h"
#include "tests/Fixtures.h"

namespace tovrik {

namespace {

constexpr const char *PhoneTable = "FAASA", *PcTable = "FAAAA", *VoicyPack = "770000000001";

AudioSamplesRef Tone(int rate, float seconds = 0.5F) {
    std::vector<float> data(static_cast<std::size_t>(static_cast<float>(rate) * seconds));
    for (std::size_t i = 0; i < data.size(); ++i) data[i] = 0.5F * std::sin(static_cast<float>(i) * 0.05F);
    return AudioSamples::Make(std::move(data), rate);
}

SoundReferenceRef Sound(const std::string& id) {
    auto sound = std::make_shared<SoundReference>();
    sound->BindExternalFile("/nowhere.wav", id, "Name of " + id, 0.5F);
    return sound;
}

SharedPictureRef Picture(int width, int height) {
    Pixels pixels(width, height);
    std::ranges::fill(pixels.rgba, std::uint8_t{200});
    return SharedPicture::FromPixels(std::move(pixels));
}

// A record field by field, as any device might send it.
struct Sent {
    std::int32_t version = 2;
    std::string id = "a", workshopId = "12";
    ByteList audio = TakeCodec::Encode(Tone(16'000)), picture;
    std::int32_t audioLength = -7, pictureLength = -7;  // -7: the true one

    ByteList Bytes() const {
        BinaryWriter record;
        record.Int32(version);
        for (const auto& text : {id, std::string("Name"), std::string("Pack"), workshopId}) record.Text(text);
        record.Int32(audioLength == -7 ? static_cast<std::int32_t>(audio.size()) : audioLength);
        record.Bytes(audio);
        record.Int32(pictureLength == -7 ? static_cast<std::int32_t>(picture.size()) : pictureLength);
        record.Bytes(picture);
        return record.Take();
    }
};

}  // namespace

struct LentSoundsTest : CleanProcess {
    LentSoundsTest() {
        network->isHost = false;
        network->sessionName = PcTable;
        heard = LentSounds::Changed.On([this] { ++changes; });
    }
    LogCapture log;
    FakeNetwork::Installed network;
    int changes = 0;
    Subscription heard;
};

TEST_F(LentSoundsTest, AGuestHearsAndSeesWhatTheHostPacked) {
    const ByteList record = LentSounds::Pack(Sound("a"), "Animals", "12", Tone(44'100, 1.5F), Picture(1024, 512));
    LentSounds::Accept(record);
    const SoundReferenceRef sound = LentSounds::Find("a");
    ASSERT_TRUE(sound);
    EXPECT_EQ(sound->FallbackDisplayName(), "Name of a");
    EXPECT_EQ(sound->LentPackName(), "Animals");
    EXPECT_EQ(sound->LentWorkshopId(), "12");
    EXPECT_EQ(sound->ReferenceClip()->rate, 22'050);
    EXPECT_NEAR(sound->ReferenceClip()->Seconds(), 1.5, 0.01);
    EXPECT_EQ(sound->Image()->Size().width, 256);
    EXPECT_EQ(sound->Image()->Size().height, 128);
    EXPECT_TRUE(log.Has("[Pret] Son 'a' recu de l'hote (" + std::to_string(record.size() / 1024) +
                        " Ko, 1.5 s). 1 son(s) prete(s)."));
}

TEST_F(LentSoundsTest, SmallSoundsAndPicturesKeepTheirSize) {
    for (auto [width, height, sentWidth, sentHeight] : {std::array{100, 60, 100, 60}, {1000, 1, 256, 1}}) {
        LentSounds::Accept(LentSounds::Pack(Sound("a"), "", "12", Tone(16'000), Picture(width, height)));
        const SoundReferenceRef sound = LentSounds::Find("a");
        ASSERT_TRUE(sound && sound->Image());
        EXPECT_EQ(sound->Image()->Size().width, sentWidth);
        EXPECT_EQ(sound->Image()->Size().height, sentHeight);
        EXPECT_EQ(sound->ReferenceClip()->rate, 16'000);
    }
    const ByteList bare = LentSounds::Pack(Sound("a"), "", "12", Tone(16'000), nullptr);
    EXPECT_TRUE(std::ranges::equal(std::span(bare).last(4), std::array{0, 0, 0, 0}));
    EXPECT_TRUE(LentSounds::Pack(Sound("a"), "", "12", AudioSamples::Make({}, 16'000), nullptr).empty());
}

TEST_F(LentSoundsTest, ABrokenPictureIsLeftOut) {
    const ByteList noise(200, 1);
    ByteList cutPng = PictureCodec::EncodePng(Pixels(64, 64));
    cutPng.resize(cutPng.size() - 20);
    const ByteList record = LentSounds::Pack(Sound("a"), "", "12", Tone(16'000), SharedPicture::FromBytes(cutPng));
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Pret] Vignette illisible, le son part sans : "));
    LentSounds::Accept(record);
    LentSounds::Accept(Sent{.id = "b", .picture = noise}.Bytes());
    LentSounds::Accept(Sent{.id = "c", .picture = PictureCodec::EncodeJpeg(Pixels(5000, 5000))}.Bytes());
    ByteList cut = Sent{.id = "d", .picture = PictureCodec::EncodeJpeg(Pixels(64, 64))}.Bytes();
    cut.resize(cut.size() - 20);
    LentSounds::Accept(cut);
    for (const char* id : {"a", "b", "c", "d"}) {
        ASSERT_TRUE(LentSounds::Find(id)) << id;
        EXPECT_FALSE(LentSounds::Find(id)->Image()) << id;
    }
}

TEST_F(LentSoundsTest, UnusableRecordsAreRefusedWithAReason) {
    ByteList cut = Sent{}.Bytes();
    cut.resize(cut.size() / 2);
    BinaryWriter wild;
    for (std::int32_t v : {TakeCodec::Magic, 2'000'000'000, 2}) wild.Int32(v);
    wild.Byte(0x11);
    const struct {
        ByteList record;
        const char* reason;
    } cases[] = {
        {Sent{.version = 1}.Bytes(), "[Pret] Son prete au format 1, attendu 2 : ignore."},
        {Sent{.version = 3}.Bytes(), "[Pret] Son prete au format 3, attendu 2 : ignore."},
        {{}, "[Pret] Son prete illisible : "},
        {cut, "[Pret] Son prete illisible : "},
        {Sent{.audioLength = -1}.Bytes(), "[Pret] Son prete illisible : "},
        {Sent{.audioLength = 0x7FFFFFFF}.Bytes(), "[Pret] Son prete illisible : "},
        {Sent{.pictureLength = -1}.Bytes(), "[Pret] Son prete illisible : "},
        {Sent{.id = ""}.Bytes(), "[Pret] Son prete sans identifiant lisible : ignore."},
        {Sent{.id = std::string(129, 'x')}.Bytes(), "[Pret] Son prete sans identifiant lisible : ignore."},
        {Sent{.audio = {1, 2, 3}}.Bytes(), "[Pret] Son 'a' illisible : ignore."},
        {Sent{.audio = wild.Take()}.Bytes(), "[Pret] Son 'a' illisible : ignore."},
    };
    for (const auto& one : cases) {
        log.Clear();
        LentSounds::Accept(one.record);
        EXPECT_TRUE(log.Has(LogLevel::Warning, one.reason)) << one.reason;
    }
    EXPECT_EQ(LentSounds::Count(), 0);
    EXPECT_EQ(changes, 0);
    LentSounds::Accept(Sent{.id = std::string(128, 'x')}.Bytes());
    EXPECT_EQ(LentSounds::Count(), 1);
}

TEST_F(LentSoundsTest, AHostCannotFillAGuestsMemory) {
    const ByteList longest = TakeCodec::Encode(Tone(22'050, 60)), tooLong = TakeCodec::Encode(Tone(8'000, 61)),
                   tooFine = TakeCodec::Encode(Tone(44'100, 40));
    LentSounds::Accept(Sent{.id = "long", .audio = tooLong}.Bytes());
    LentSounds::Accept(Sent{.id = "fine", .audio = tooFine}.Bytes());
    EXPECT_EQ(LentSounds::Count(), 0);
    LentSounds::Accept(Sent{.id = "longest", .audio = longest}.Bytes());
    for (int i = 0; i < 30; ++i) LentSounds::Accept(Sent{.id = std::to_string(i)}.Bytes());
    EXPECT_EQ(LentSounds::Count(), LentSounds::MostSounds);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "[Pret] Son '29' de trop : ignore."));
    LentSounds::Accept(Sent{.id = "longest"}.Bytes());
    EXPECT_LT(LentSounds::Find("longest")->ReferenceClip()->Seconds(), 1) << "a sound that is known may change";
}

TEST_F(LentSoundsTest, OnlyWhatMustBeLentHereIsTaken) {
    const struct {
        bool isHost;
        const char *table, *pack;
        bool isLent;
    } cases[] = {{false, PcTable, "12", true},         {false, PcTable, VoicyPack, true},
                 {false, PhoneTable, "12", false},     {false, "", VoicyPack, false},
                 {false, PhoneTable, VoicyPack, true}, {true, PcTable, "12", false},
                 {true, PcTable, VoicyPack, false}};
    for (const auto& one : cases) {
        network->isHost = one.isHost;
        network->sessionName = one.table;
        LentSounds::Clear();
        LentSounds::Accept(Sent{.workshopId = one.pack}.Bytes());
        EXPECT_EQ(LentSounds::Count(), one.isLent ? 1 : 0) << one.table << " " << one.pack;
        EXPECT_EQ(LentSounds::LentHere(one.pack), one.isLent) << one.table << " " << one.pack;
    }
    EXPECT_TRUE(log.Has("[Pret] Son prete 'a' (pack 12) recu alors que rien ne doit etre prete ici : ignore."));
}

TEST_F(LentSoundsTest, ASoundThatIsReplacedOrClearedPlaysOn) {
    LentSounds::Accept(Sent{}.Bytes());
    const SoundReferenceRef playing = LentSounds::Find("a");
    LentSounds::Accept(Sent{.audio = TakeCodec::Encode(Tone(8'000))}.Bytes());
    EXPECT_EQ(LentSounds::Count(), 1);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(LentSounds::Find("a")->ReferenceClip()->rate, 8'000);
    LentSounds::Clear();
    EXPECT_EQ(LentSounds::Count(), 0);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(playing->ReferenceClip()->rate, 16'000);
}

}  // namespace tovrik
