// Makes voices and music from their texts and notes, and puts them below assets/Sounds/baked/. What is there
// and still fits stays. tools/bake installs what this needs, builds and runs it.
//
//     bake_sounds TREE                made anew is what has changed
//     bake_sounds TREE --all          everything
//     bake_sounds TREE --readings     prints how the Chinese sentences are read
#include <functional>
#include <iostream>

#include "../build_assets/Parallel.h"
#include "Speakers.h"

namespace {

namespace fs = std::filesystem;

constexpr double VoiceLoudness = -19;

struct Sentence {
    double at;  // seconds; earlier ones that are longer push it back
    std::string text;
    bool goesOn = false;  // in the next clip
};

// "First. @1.7 Second."
std::vector<Sentence> SentencesOf(const std::string& text) {
    std::vector<Sentence> sentences;
    double time = 0;
    for (std::size_t at = 0, end; at < text.size(); at = end) {
        end = std::min(text.find('@', at), text.size());
        if (std::string sentence = Strip(text.substr(at, end - at)); !sentence.empty()) {
            const bool goesOn = sentence.ends_with('+');
            if (goesOn) sentence = Strip(sentence.substr(0, sentence.size() - 1));
            sentences.push_back({time, sentence, goesOn});
        }
        if (end == text.size()) break;
        std::size_t digits = 0;
        time = std::stod(text.substr(end + 1), &digits);
        end += 1 + digits;
    }
    return sentences;
}

class Baker {
public:
    Baker(const fs::path& tree, bool all)
        : sounds_(tree / "assets/Sounds"),
          all_(all),
          scratch_(fs::temp_directory_path() / ("zantor-bake-" + KeyOf({tree.string()}))) {
        fs::remove_all(scratch_);
        fs::create_directories(scratch_);
        fs::copy_file(tree / "tools/bake_sounds/joins.praat", scratch_ / "joins.praat");
        clips_ = ReadSpeech(sounds_ / "Spoken.speech");
        tracks_ = ReadMusic(sounds_ / "Tracks.music");
    }
    ~Baker() {
        std::error_code error;
        fs::remove_all(scratch_, error);
    }
    Baker(const Baker&) = delete;

    void PrintReadings() {
        ChineseReader reader;
        reader.Prepare(Sentences(clips_, false));
        for (const SpokenClip& clip : clips_) {
            if (clip.english) continue;
            std::cout << clip.address << "  " << clip.text << " ";
            for (const Sentence& sentence : SentencesOf(clip.text))
                for (const auto& phrase : reader.Read(sentence.text, clip.readings)) {
                    for (auto& syllable : phrase.syllables)
                        std::cout << (&syllable == &phrase.syllables[0] || (&syllable)[-1].endsWord ? " "
                                                                                                    : "")
                                  << syllable.sound << syllable.tone;
                    std::cout << phrase.mark;
                }
            std::cout << '\n';
        }
    }

    void Bake() {
        std::set<fs::path> wanted;
        std::erase_if(clips_, [&](const SpokenClip& clip) { return IsDone(clip, wanted); });
        std::erase_if(tracks_, [&](const Track& track) { return IsDone(track, wanted); });
        if (!clips_.empty()) {
            english_.Prepare(Sentences(clips_, true));
            reader_.Prepare(Sentences(clips_, false));
            chinese_.Prepare();
        }
        // The longest work comes first.
        std::vector<std::function<void()>> jobs;
        for (const Track& track : tracks_)
            jobs.emplace_back([&] { Save(track, PlayTrack(track, scratch_), "3"); });
        for (const SpokenClip& clip : clips_) jobs.emplace_back([&] { Save(clip, Speak(clip), "4"); });
        InParallel(jobs, [](const auto& job) { job(); });
        RemoveOthers(wanted);
        std::cout << clips_.size() << " clips and " << tracks_.size() << " tracks made\n";
    }

private:
    static std::set<std::string> Sentences(const std::vector<SpokenClip>& clips, bool english) {
        std::set<std::string> all;
        for (const SpokenClip& clip : clips)
            if (clip.english == english)
                for (const Sentence& sentence : SentencesOf(clip.text)) all.insert(sentence.text);
        return all;
    }

    bool IsDone(const BakedSound& sound, std::set<fs::path>& wanted) const {
        const fs::path file = sounds_ / sound.Place();
        if (!wanted.insert(file).second)
            throw std::runtime_error("two sounds would lie at " + sound.Place().string());
        return !all_ && ReadMark(file) == sound.mark;
    }

    Samples Speak(const SpokenClip& clip) {
        Samples all;
        for (const Sentence& sentence : SentencesOf(clip.text)) {
            Samples spoken;
            if (clip.english) {
                spoken = english_.Speak(sentence.text, clip.voice);
            } else {
                auto phrases = reader_.Read(sentence.text, clip.readings);
                phrases.back().goesOn = sentence.goesOn;
                spoken = chinese_.Speak(phrases, clip.voice);
            }
            spoken.Level(VoiceLoudness);
            spoken.TrimStart(0.02);
            spoken.TrimEnd(sentence.goesOn ? 0.01 : 0.15);
            all.rate = spoken.rate;
            if (const auto start = static_cast<std::size_t>(sentence.at * all.rate);
                start > all.values.size())
                all.values.resize(start);
            all.values.insert(all.values.end(), spoken.values.begin(), spoken.values.end());
        }
        if (all.values.size() < static_cast<std::size_t>(all.rate / 4))
            throw std::runtime_error(clip.address + " is too short");
        return all;
    }

    void Save(const BakedSound& sound, const Samples& samples, const std::string& quality) const {
        const fs::path file = sounds_ / sound.Place();
        fs::create_directories(file.parent_path());
        const std::string name = scratch_ / KeyOf({sound.address});
        const Scratch wave(name, ".wav"), packed(name, ".ogg");
        samples.SaveWave(wave.path);
        // With -R the same samples give the same bytes.
        RunTool(
            {"sox", "-D", "-R", wave.path, "-C", quality, "--comment", "source=" + sound.mark, packed.path});
        samples.CheckSaved(packed.path);
        // Never half a file under the whole one's name.
        const std::string whole = file.string() + ".new";
        fs::copy_file(packed.path, whole, fs::copy_options::overwrite_existing);
        fs::rename(whole, file);
    }

    void RemoveOthers(const std::set<fs::path>& wanted) const {
        std::vector<fs::path> others;
        for (auto& item : fs::recursive_directory_iterator(sounds_ / "baked"))
            if (item.is_regular_file() && !wanted.contains(item.path())) others.push_back(item.path());
        for (const fs::path& file : others) fs::remove(file);
    }

    const fs::path sounds_;
    const bool all_;
    const fs::path scratch_;
    std::vector<SpokenClip> clips_;
    std::vector<Track> tracks_;
    EnglishSpeaker english_{scratch_};
    ChineseReader reader_;
    ChineseSpeaker chinese_{scratch_};
};

}  // namespace

int main(int count, char** arguments) {
    const std::string option = count == 3 ? arguments[2] : "";
    if (count < 2 || count > 3 || (count == 3 && option != "--all" && option != "--readings")) {
        std::cerr << "bake_sounds TREE [--all | --readings]\n";
        return 2;
    }
    try {
        Baker baker(fs::canonical(arguments[1]), option == "--all");
        if (option == "--readings")
            baker.PrintReadings();
        else
            baker.Bake();
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
