// Puts small pictures together on shared pages, so that a whole screen is drawn from a few textures.
#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/assets/AssetEntry.h"

struct Page {
    int width = 0, height = 0;
    std::vector<engine::AssetEntry*>
        entries;  // with their files as made one by one, and their places on the page

    std::string Key() const;
    void Make(const std::filesystem::path& file) const;
};

// A screen shows most icons and frames, but few of the cards: what is large would bring too much along. A
// figure is shown whole.
bool LiesOnPage(const engine::AssetEntry& picture);

// Gives each picture its place. Pictures of one folder come to lie together: a change there touches no other
// page, and a figure is drawn from one texture. The entries' places have their sizes already.
std::vector<Page> LayOutPages(std::vector<engine::AssetEntry*> pictures);
