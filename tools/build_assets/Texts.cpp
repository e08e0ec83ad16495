// Sources that the app reads as they lie. A changed one needs no build.
#include "Recipe.h"

namespace {

std::vector<Job> Serve(const Source& source, engine::AssetKind kind, const std::string& ending) {
    return {{.entry = {.address = source.address + ending, .kind = kind, .file = source.file.string()}}};
}

}  // namespace

std::vector<Job> ServeText(const Source& source, const std::vector<Source>& all) {
    return Serve(source, engine::AssetKind::Text, ".asset");
}
std::vector<Job> ServeTemplate(const Source& source, const std::vector<Source>& all) {
    return Serve(source, engine::AssetKind::Template, ".prefab");
}
std::vector<Job> ServeVideo(const Source& source, const std::vector<Source>& all) {
    return Serve(source, engine::AssetKind::Video, ".mp4");
}
