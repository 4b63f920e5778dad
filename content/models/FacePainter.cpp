/*
 * Paints a cartoon face in twelve moods and joins them into one RGBA picture. A table holds each
 * mood as numbers, FaceStyle holds what belongs to the character, and one painter per cell
 * combines the two on its own canvas. Parts are drawn from back to front, so the order of the
 * calls decides what stays visible. Positions are in face units with y pointing up and x = 0 in
 * the middle; side is -1 or 1 and mirrors a part to the other half. PaintFaces copies each
 * finished cell to its place in the grid.
 */
#include "FacePainter.h"

#include <algorithm>

#include "Canvas.h"

namespace tovrik {

using glm::vec2;

namespace {
// One number per colour with a byte per channel. PaintBrow relies on green being the middle byte.
constexpr uint32_t Ink = 0x2a1030, White = 0xffffff, MouthInside = 0x7d1230, Tongue = 0xff6b7f, Tear = 0x6fd3ff;

// Only Open gives an eyeball with lids and iris. The others become one curved line, which arches
// up for Smiling and sags for the rest.
enum class Eyes : uint8_t { Open, Smiling, Shut, Squeezed };

// What a mood changes about a face. The defaults are the neutral features, so a table entry names
// just what differs. C++ wants the named fields of an entry in the order of their declaration, so
// moving a field here means moving it in the table too.
struct Expression {
    Eyes eyes = Eyes::Open;
    // eyeScale resizes the whole eye; pupilScale acts on the iris and with it on the pupil and the
    // highlights, which are sized from the iris.
    float eyeScale = 1, pupilScale = 1;
    // In shares of the eye's radii and not mirrored, so both eyes turn the same way.
    vec2 gaze{0, 0};
    float upperLid = 1, lowerLid = 1;  // 1 is wide open, 0 reaches the middle of the eye
    float lidTilt = 0;                 // above 0 the inner ends are lower, as in anger
    // browHeight is added in face units. A browTilt above 0 lowers the inner ends, as lidTilt
    // does.
    float browHeight = 0, browTilt = 0;
    // The mouth lies between two arcs; when they are equal it is a closed line.
    float mouthWidth = 0.24f, upperArc = -0.08f, lowerArc = -0.08f, mouthLift = 0;
    // teeth and gritted matter for an open mouth only, while wavy also bends a closed one. gritted
    // and wavy win over teeth.
    bool teeth = false, gritted = false, wavy = false;
    // tears show only with closed eyes, because PaintClosedEye is what draws them.
    bool blush = false, tears = false, sweat = false;
    bool mirroredMouth = true;  // false gives a lopsided grin
};

// The same order as ExpressionNames.
const Expression Expressions[] = {{.blush = true},
                                  {.upperLid = 0.95f,
                                   .lowerLid = 0.80f,
                                   .browHeight = 0.03f,
                                   .mouthWidth = 0.30f,
                                   .upperArc = -0.03f,
                                   .lowerArc = -0.25f,
                                   .teeth = true,
                                   .blush = true},
                                  {.eyes = Eyes::Smiling,
                                   .browHeight = 0.10f,
                                   .mouthWidth = 0.36f,
                                   .upperArc = -0.02f,
                                   .lowerArc = -0.42f,
                                   .mouthLift = 0.06f,
                                   .teeth = true,
                                   .blush = true},
                                  {.pupilScale = 1.08f,
                                   .gaze = {0, -0.25f},
                                   .upperLid = 0.55f,
                                   .lidTilt = -0.32f,
                                   .browHeight = 0.02f,
                                   .browTilt = -0.38f,
                                   .mouthWidth = 0.20f,
                                   .upperArc = 0.10f,
                                   .lowerArc = 0.10f,
                                   .mouthLift = -0.06f},
                                  {.eyes = Eyes::Shut,
                                   .browHeight = 0.02f,
                                   .browTilt = -0.45f,
                                   .mouthWidth = 0.28f,
                                   .upperArc = 0.20f,
                                   .lowerArc = -0.12f,
                                   .mouthLift = -0.04f,
                                   .tears = true},
                                  {.pupilScale = 0.82f,
                                   .upperLid = 0.42f,
                                   .lowerLid = 0.80f,
                                   .lidTilt = 0.48f,
                                   .browHeight = -0.09f,
                                   .browTilt = 0.50f,
                                   .mouthWidth = 0.27f,
                                   .upperArc = 0.10f,
                                   .lowerArc = -0.08f,
                                   .gritted = true},
                                  {.eyeScale = 1.18f,
                                   .pupilScale = 0.50f,
                                   .browHeight = 0.17f,
                                   .mouthWidth = 0.15f,
                                   .upperArc = 0.17f,
                                   .lowerArc = -0.22f},
                                  {.pupilScale = 0.9f,
                                   .gaze = {0, -0.2f},
                                   .upperLid = 0.08f,
                                   .lowerLid = 0.85f,
                                   .browHeight = -0.04f,
                                   .browTilt = -0.22f,
                                   .mouthWidth = 0.20f,
                                   .upperArc = 0.07f,
                                   .lowerArc = -0.12f,
                                   .sweat = true},
                                  {.gaze = {0.12f, 0.05f},
                                   .upperLid = 0.38f,
                                   .lowerLid = 0.75f,
                                   .lidTilt = 0.10f,
                                   .browHeight = 0.07f,
                                   .browTilt = 0.12f,
                                   .mouthWidth = 0.28f,
                                   .upperArc = -0.15f,
                                   .lowerArc = -0.15f,
                                   .blush = true,
                                   .mirroredMouth = false},
                                  {.eyeScale = 1.10f,
                                   .pupilScale = 0.55f,
                                   .gaze = {-0.1f, 0},
                                   .browHeight = 0.10f,
                                   .browTilt = -0.42f,
                                   .mouthWidth = 0.26f,
                                   .upperArc = 0.07f,
                                   .lowerArc = -0.07f,
                                   .wavy = true,
                                   .sweat = true},
                                  {.eyes = Eyes::Smiling,
                                   .browHeight = 0.14f,
                                   .browTilt = -0.15f,
                                   .mouthWidth = 0.27f,
                                   .upperArc = 0.20f,
                                   .lowerArc = -0.34f,
                                   .mouthLift = 0.0f,
                                   .blush = true},
                                  {.eyes = Eyes::Shut, .blush = true}};
// PaintFaces walks ExpressionNames and uses the same index here, so a missing entry would be read
// past the end. This checks the count only; a swapped order still compiles.
static_assert(std::size(Expressions) == ExpressionNames.size());

class FacePainter {
public:
    FacePainter(const FaceStyle& style, const Expression& mood) : style(style), mood(mood), canvas(FaceCellSize, Ink) {}

    // Cheeks come first so that the mouth and the eyes lie over them. The canvas is not cleared
    // here, so a painter is good for one call.
    std::vector<uint8_t> Paint() {
        for (float side : {-1.0f, 1.0f}) PaintCheek(side);
        PaintMouth();
        if (style.nostrils)
            for (float side : {-1.0f, 1.0f})
                canvas.Fill(
                    Ellipse({side * 0.10f, style.eyeHeight - style.eyeSize.y - 0.02f}, {0.026f, 0.036f}, side * 25),
                    Ink, 0.75f);
        // The brow follows its eye, so it stays visible where a wide eye reaches up to it.
        for (float side : {-1.0f, 1.0f}) {
            PaintEye(side);
            PaintBrow(side);
        }
        if (mood.sweat) PaintDrop({0.74f, style.eyeHeight + 0.30f}, 0.085f);
        return canvas.Pixels();
    }

private:
    vec2 EyeCentre(float side) const { return {side * style.eyeSpacing, style.eyeHeight}; }

    void PaintCheek(float side) {
        // Placed from the eye's spacing, height and size, so the cheeks follow the eyes of every
        // style.
        const vec2 middle{side * (style.eyeSpacing + 0.20f), style.eyeHeight - style.eyeSize.y - 0.09f};
        if (mood.blush) canvas.Fill(Ellipse(middle, {0.15f, 0.095f}), style.blush, 0.55f, nullptr, 0.05f);
        if (style.freckles)
            for (vec2 spot : {vec2(-0.06f, 0.02f), vec2(0.02f, -0.03f), vec2(0.08f, 0.03f)})
                canvas.Fill(Ellipse(middle + vec2(spot.x * side, spot.y), vec2(0.019f)), 0xc46a3c);
    }

    void PaintEye(float side) {
        const vec2 centre = EyeCentre(side), radii = style.eyeSize * mood.eyeScale;
        if (mood.eyes != Eyes::Open) {
            PaintClosedEye(side, centre, radii);
            return;
        }
        // The lids cut the eyeball: its outline is pushed below the upper and above the lower lid.
        Outline eye = Ellipse(centre, radii);
        // Multiplying by side makes the slope rise towards the outer end on both halves. For
        // Angry, lidTilt 0.48 lowers the lid by 0.48 * radii.x at the inner end and raises it as
        // much at the outer one. std::clamp needs its lower bound below the upper one: the upper
        // lid stops at -0.6 of the radius, and the smallest lowerLid in the table, 0.75, keeps the
        // lower lid beneath that. A mood with lowerLid under 0.6 could break this.
        for (vec2& point : eye) {
            const float slope = (point.x - centre.x) * side * mood.lidTilt;
            point.y = std::clamp(point.y, centre.y - radii.y * mood.lowerLid,
                                 std::max(centre.y + radii.y * mood.upperLid + slope, centre.y - radii.y * 0.6f));
        }
        // Stroke first, then fill: the white covers whatever part of the line falls inside the
        // outline.
        canvas.Stroke(eye, 0.05f, Ink, true);
        canvas.Fill(eye, White);
        const vec2 iris = vec2(0.76f, 0.78f) * radii * mood.pupilScale;
        // Both irises sit a tenth of the radius towards the nose, then gaze moves them together.
        // With Proud's gaze of 0.12 the right one ends at +0.02 and the left one at +0.22 of the
        // radius.
        const vec2 look = centre + vec2(-side * 0.10f, -0.02f) * radii + mood.gaze * radii;
        // From here on everything is clipped to the cut outline, otherwise a half closed eye would
        // have its iris spill over the lids.
        canvas.Fill(Ellipse(look, iris), style.iris, 1, &eye);
        canvas.Fill(Ellipse(look + vec2(0, iris.y * 0.10f), iris * 0.70f), 0x1a0a22, 1, &eye);
        // The highlights are not mirrored, so the light seems to come from the same direction in
        // both eyes.
        canvas.Fill(Ellipse(look + vec2(0.30f, 0.42f) * iris, iris * 0.34f), White, 1, &eye);
        canvas.Fill(Ellipse(look + vec2(-0.36f, -0.46f) * iris, iris * 0.17f), White, 0.9f, &eye);
        // A heavier upper edge gives the look of lashes.
        Outline upper;
        // The limit sinks with the lid, so that a nearly shut eye keeps its heavy edge: for
        // Exhausted, upperLid 0.08 gives -0.07 of the radius, just below the flattened lid, where
        // a fixed 0.25 would find no point.
        for (vec2 point : eye)
            if (point.y > centre.y + radii.y * std::min(0.25f, mood.upperLid - 0.15f)) upper.push_back(point);
        // The points come in the order of a closed outline. Sorted by x they form one open line
        // from left to right, with no stroke jumping back across the eye.
        std::sort(upper.begin(), upper.end(), [](vec2 a, vec2 b) { return a.x < b.x; });
        if (upper.size() > 1) canvas.Stroke(upper, 0.078f, Ink);
        if (style.lashes) PaintLashes(side, centre, radii);
    }

    // Two short strokes at the outer upper edge. Their roots are lowered with the lid, to 0.18 of
    // the height for Exhausted, so they do not float above a drooping eye.
    void PaintLashes(float side, vec2 centre, vec2 radii) {
        for (float degrees : {28.0f, 52.0f}) {
            const vec2 out{side * glm::cos(glm::radians(degrees)), glm::sin(glm::radians(degrees))};
            const vec2 root = centre + out * radii * vec2(0.98f, std::min(1.0f, mood.upperLid + 0.1f));
            canvas.Stroke({root, root + vec2(out.x * 0.105f, 0.055f)}, 0.045f, Ink);
        }
    }

    // Draws a parabola through 17 points. Taking off 0.4 of the bend keeps it near the eye's
    // centre: a smiling eye has its middle at +0.37 and its ends at -0.25 of the radius, a shut
    // one its middle at -0.21 and its ends at +0.14.
    void PaintClosedEye(float side, vec2 centre, vec2 radii) {
        const float bend = mood.eyes == Eyes::Smiling ? 0.62f : -0.35f;
        Outline arc;
        for (int i = -8; i <= 8; ++i) {
            const float x = i / 8.0f;
            arc.push_back(centre + vec2(x * radii.x * 1.02f, (1 - x * x) * radii.y * bend - radii.y * bend * 0.4f));
        }
        canvas.Stroke(arc, 0.085f, Ink);
        if (style.lashes) {
            // The arc runs from left to right, so the outer end is the last point on the right
            // half and the first on the left.
            const vec2 end = side > 0 ? arc.back() : arc.front();
            canvas.Stroke({end, end + vec2(side * 0.08f, 0.05f)}, 0.05f, Ink);
        }
        if (mood.tears) {
            const vec2 top = centre + vec2(side * 0.03f, -0.10f);
            // The lower points have fixed heights, so the stream ends at the same level for every
            // eyeHeight. It leans outwards by 0.05 on its way down.
            const Outline stream{top + vec2(-0.075f, 0),
                                 top + vec2(0.075f, 0),
                                 {top.x + side * 0.05f + 0.10f, -0.62f},
                                 {top.x + side * 0.05f, -0.68f},
                                 {top.x + side * 0.05f - 0.10f, -0.62f}};
            canvas.Stroke(stream, 0.035f, 0x2f8fd0, true);
            canvas.Fill(stream, Tear);
            canvas.Stroke({top + vec2(-0.015f, -0.08f), {top.x + side * 0.05f - 0.03f, -0.50f}}, 0.03f, White);
            // Drawn a second time because the stream may have covered part of the lid.
            canvas.Stroke(arc, 0.085f, Ink);
        }
    }

    void PaintBrow(float side) {
        // An enlarged eye pushes the brow up, but one scaled below 1 would not pull it down.
        const vec2 centre = EyeCentre(side) + vec2(side * 0.01f, style.eyeSize.y * std::max(mood.eyeScale, 1.0f) +
                                                                     0.095f + mood.browHeight);
        Outline brow;
        for (int i = -6; i <= 6; ++i) {
            const float x = i / 6.0f;  // -1 is the inner end
            // The tilt turns the line about its middle and the second term adds a small arch. For
            // Angry, browTilt 0.50 puts the inner end 0.0875 lower and the outer end 0.0875
            // higher.
            brow.push_back(centre + vec2(side * x * 0.175f, x * 0.175f * mood.browTilt + (1 - x * x) * 0.035f));
        }
        // A brow with much green in its colour counts as pale and gets a wider dark line beneath,
        // which leaves a rim of 0.02 on each side.
        const bool pale = ((style.brow >> 8) & 255) > 200;
        if (pale) canvas.Stroke(brow, style.browWidth + 0.04f, Ink);
        canvas.Stroke(brow, style.browWidth, style.brow);
    }

    // Builds the lips from two arcs, then adds what is inside. A closed mouth and a gritted or
    // wavy one return early, so the tongue belongs to the remaining open mouths.
    void PaintMouth() {
        const float size = style.mouthSize, width = mood.mouthWidth * size;
        const vec2 centre{0, style.mouthHeight + mood.mouthLift};
        // x runs from -1 to 1 between the corners. A smile is raised by half its upper arc to stay
        // around its centre: with -0.08 and size 1 the corners lie at +0.04 and the middle at
        // -0.04.
        auto arcPoint = [&](float x, float arc) {
            // An exponent below 1 makes the mouth fuller than a parabola, 0.84 instead of 0.75 at
            // x = 0.5. The max guards against rounding, as pow of a negative number would be NaN
            // here.
            const float shape = std::pow(std::max(1 - x * x, 0.0f), 0.62f);
            const float wave = mood.wavy ? 0.028f * glm::sin(x * 11.0f) : 0.0f;
            const float lift = mood.mirroredMouth ? 0.0f : 0.07f * x;
            return centre +
                   vec2(x * width, (arc * shape + wave + lift) * size - (mood.upperArc < 0 ? mood.upperArc * 0.5f : 0));
        };
        constexpr int steps = 16;
        Outline upper, mouth;
        for (int i = -steps; i <= steps; ++i) upper.push_back(arcPoint(float(i) / steps, mood.upperArc));
        // An exact comparison, so a mood wanting a closed line must give both arcs the same
        // number. Teeth then hang over the lip without a clip.
        if (mood.upperArc == mood.lowerArc) {
            canvas.Stroke(upper, 0.062f, Ink);
            if (style.bigFrontTeeth) PaintFrontTeeth(arcPoint(0, mood.upperArc), nullptr);
            if (style.fangs) PaintFang(arcPoint(0.55f, mood.upperArc), nullptr);
            return;
        }
        mouth = upper;
        // The way back along the lower arc leaves out both corners, as the arcs meet there and the
        // points are already in the outline.
        for (int i = steps - 1; i > -steps; --i) mouth.push_back(arcPoint(float(i) / steps, mood.lowerArc));
        canvas.Stroke(mouth, 0.085f, Ink, true);
        canvas.Fill(mouth, mood.gritted || mood.wavy ? White : MouthInside);
        const float top = arcPoint(0, mood.upperArc).y, bottom = arcPoint(0, mood.lowerArc).y;
        if (mood.gritted || mood.wavy) {
            // The lines between the teeth may run past the lips, because the clip trims them. A
            // wavy mouth gets just this horizontal one.
            canvas.Stroke({{-width, (top + bottom) / 2}, {width, (top + bottom) / 2}}, 0.022f, Ink, false, &mouth);
            if (!mood.wavy)
                for (float x : {-0.6f, -0.2f, 0.2f, 0.6f})
                    canvas.Stroke({{x * width, top}, {x * width, bottom}}, 0.020f, Ink, false, &mouth);
            return;
        }
        // The middle of the upper arc must lie above that of the lower one, or the ellipse would
        // get a negative height. The clip leaves only the part above the lower lip.
        canvas.Fill(Ellipse({0, bottom + 0.01f}, {width * 0.62f, (top - bottom) * 0.42f}), Tongue, 1, &mouth);
        if (style.bigFrontTeeth)
            PaintFrontTeeth({0, top}, &mouth);
        else if (mood.teeth) {
            // Reaches 0.1 above the lip's middle, so that it also fills the mouth towards the
            // raised corners; the clip gives it the curve of the lip.
            const Outline row{{-width, top + 0.1f}, {width, top + 0.1f}, {width, top - 0.075f}, {-width, top - 0.075f}};
            canvas.Fill(row, White, 1, &mouth);
        }
        if (style.fangs && !mood.teeth)
            for (float x : {-0.5f, 0.5f}) PaintFang(arcPoint(x, mood.upperArc), &mouth);
    }

    // Without a clip the teeth lie on the skin and need their own ink outline. In an open mouth
    // they are cut by the lips instead.
    void PaintFrontTeeth(vec2 top, const Outline* clip) {
        const Outline teeth{top + vec2(-0.085f, 0.0f), top + vec2(0.085f, 0.0f), top + vec2(0.075f, -0.12f),
                            top + vec2(-0.075f, -0.12f)};
        if (!clip) canvas.Stroke(teeth, 0.04f, Ink, true);
        canvas.Fill(teeth, White, 1, clip);
        canvas.Stroke({top, top + vec2(0, -0.12f)}, 0.02f, Ink, false, clip);
    }

    void PaintFang(vec2 top, const Outline* clip) {
        // Starts a little above the lip line, so that no gap opens between the two.
        const Outline fang{top + vec2(-0.045f, 0.01f), top + vec2(0.045f, 0.01f), top + vec2(0, -0.09f)};
        if (!clip) canvas.Stroke(fang, 0.035f, Ink, true);
        canvas.Fill(fang, White, 1, clip);
    }

    void PaintDrop(vec2 middle, float radius) {
        Outline drop = Ellipse(middle, vec2(radius, radius * 1.05f));
        // Only the upper half is changed: it is stretched and narrowed to a tip. The topmost
        // point, 1.05 radii up, keeps 0.055 of its offset in x and ends 2.2 radii above the
        // middle.
        for (vec2& point : drop)
            if (point.y > middle.y)
                point = {middle.x + (point.x - middle.x) * (1 - (point.y - middle.y) / radius * 0.9f),
                         middle.y + (point.y - middle.y) * 2.1f};
        canvas.Stroke(drop, 0.035f, 0x2f8fd0, true);
        canvas.Fill(drop, Tear);
        canvas.Fill(Ellipse(middle + vec2(-0.3f, -0.1f) * radius, vec2(radius * 0.25f)), White);
    }

    // Both are references, so the style and the mood must outlive the painter.
    const FaceStyle& style;
    const Expression& mood;
    Canvas canvas;
};
}  // namespace

Picture PaintFaces(const FaceStyle& style) {
    Picture picture{FaceColumns * FaceCellSize, FaceRows * FaceCellSize, {}};
    // The cast comes first, so the whole product is computed as size_t.
    picture.pixels.resize(size_t(picture.width) * picture.height * 4);
    for (size_t i = 0; i < ExpressionNames.size(); ++i) {
        const std::vector<uint8_t> cell = FacePainter(style, Expressions[i]).Paint();
        // Cell 5, Angry, gets left = 1 * 256 and top = 1 * 256, the second column of the second
        // row.
        const size_t left = i % FaceColumns * FaceCellSize, top = i / FaceColumns * FaceCellSize;
        // Copied row by row, since a row of the picture is four cells wide and the cell's rows do
        // not follow each other there.
        for (size_t row = 0; row < FaceCellSize; ++row)
            std::copy_n(&cell[row * FaceCellSize * 4], FaceCellSize * 4,
                        &picture.pixels[((top + row) * picture.width + left) * 4]);
    }
    return picture;
}

}  // namespace tovrik
