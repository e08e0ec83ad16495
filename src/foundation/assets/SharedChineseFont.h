// The font of all texts that name none of their own. It is loaded once while the app starts; the start stops
// when IsReady stays false.
#pragma once
#include <memory>
#include <optional>

#include "engine/assets/AssetHandle.h"
#include "engine/render/Font.h"
#include "engine/scene/Routine.h"

namespace Zantor {

class SharedChineseFont {
public:
    static constexpr const char* DirectoryPath = "Assets/Shared/Fonts/Chinese";
    static constexpr const char* SourceFontPath = "Assets/Shared/Fonts/Chinese/NotoSansSC-Black.otf";
    static constexpr const char* FontAssetPath = "Assets/Shared/Fonts/Chinese/NotoSansSC-Black SDF.asset";

    static bool IsReady();
    static engine::Routine Initialize();

    // Throws std::invalid_argument for none.
    static void InstallDefault(const std::shared_ptr<engine::Font>& font);
    // Brings back the font that was the default before the first installation.
    static void RestoreDefault();

    // The app is being started.
    static void ResetForPlay();

private:
    static inline engine::AssetHandle<engine::Font> handle;
    static inline std::optional<std::shared_ptr<engine::Font>>
        originalDefault;  // set while ours is installed
};

}  // namespace Zantor
