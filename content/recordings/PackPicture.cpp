#include "PackPicture.h"

#include <algorithm>
#include <cairo.h>
#include <librsvg/rsvg.h>
#include <numbers>
#include <stdexcept>

namespace tovrik {

void DrawPackPicture(const std::string& from, const std::string& to, const std::string& colour, int size) {
    const unsigned rgb = unsigned(std::stoul(colour.substr(1), nullptr, 16));
    cairo_surface_t* canvas = cairo_image_surface_create(CAIRO_FORMAT_RGB24, size, size);
    cairo_t* pen = cairo_create(canvas);
    cairo_set_source_rgb(pen, (rgb >> 16) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0);
    cairo_paint(pen);
    cairo_set_source_rgba(pen, 1, 1, 1, 0.25);  // a light disc keeps drawings apart that have the pack's colour
    cairo_arc(pen, size / 2.0, size / 2.0, size * 0.44, 0, 2 * std::numbers::pi);
    cairo_fill(pen);

    const double room = size * 0.66, edge = (size - room) / 2;
    bool good = false;
    if (from.ends_with(".svg")) {
        if (RsvgHandle* drawing = rsvg_handle_new_from_file(from.c_str(), nullptr)) {
            const RsvgRectangle box{edge, edge, room, room};
            good = rsvg_handle_render_document(drawing, pen, &box, nullptr);
            g_object_unref(drawing);
        }
    } else {
        cairo_surface_t* drawing = cairo_image_surface_create_from_png(from.c_str());
        good = cairo_surface_status(drawing) == CAIRO_STATUS_SUCCESS;
        const double w = cairo_image_surface_get_width(drawing), h = cairo_image_surface_get_height(drawing);
        const double scale = room / std::max({w, h, 1.0});
        cairo_translate(pen, (size - w * scale) / 2, (size - h * scale) / 2);
        cairo_scale(pen, scale, scale);
        cairo_set_source_surface(pen, drawing, 0, 0);
        cairo_pattern_set_filter(cairo_get_source(pen), CAIRO_FILTER_BEST);
        cairo_paint(pen);
        cairo_surface_destroy(drawing);
    }
    good = good && cairo_surface_write_to_png(canvas, to.c_str()) == CAIRO_STATUS_SUCCESS;
    cairo_destroy(pen);
    cairo_surface_destroy(canvas);
    if (!good) throw std::runtime_error("cannot draw " + from);
}

}  // namespace tovrik
