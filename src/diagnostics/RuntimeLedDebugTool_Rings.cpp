// The light test's last two pages: an effect on each of the three rings of lights, and what the board plays
// for a winner.
#include <limits>
#include <stdexcept>

#include "devices/FirmwareCompatibility.h"
#include "diagnostics/LightTestInput.h"
#include "diagnostics/RuntimeLedDebugTool.h"
#include "engine/ui/Gui.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/GameConst.h"
#include "led/engine/LedAddressing.h"
#include "protocol/board/Zantor.pb.h"
#include "ui/panels/events/UIWin.h"

namespace Zantor {

using engine::Format;
using engine::Gui;

namespace {

using EffectType = RuntimeLedDebugTool::EffectType;
using LedType = RuntimeLedDebugTool::LedType;

// RingNames and RingTypes share one index, the ring number 0 to 2. Their order has to match the
// branches of GetGlobalRingLedIds.
constexpr const char* RingNames[] = {"地块路径灯 0–35", "归属长条灯一圈", "等级星灯一圈"};
constexpr LedType RingTypes[] = {LedType::Square, LedType::PropertyOwner, LedType::PropertyLevel};
// RingInput::effect is an index into this list and into RingEffectNames, so the two must keep the
// same order.
constexpr EffectType RingEffects[] = {EffectType::Marquee, EffectType::Expand, EffectType::Fill};
constexpr const char* RingEffectNames[] = {"跑马 MARQUEE", "扩散 EXPAND", "填充 FILL"};
constexpr float Large = 23, Small = 20, Typed = 22;

// Both bounds are allowed values. The text is thrown as it stands, so it has to tell whoever typed
// the number which range is valid.
void Check(int value, int min, int max, const char* otherwise) {
    if (value < min || value > max) throw std::invalid_argument(otherwise);
}

// The comma goes before each value but the first: 3 and 4 become "3,4", and no values give an
// empty text.
template <class Values>
std::string Joined(const Values& values) {
    std::string text;
    for (const auto value : values) text += (text.empty() ? "" : ",") + std::to_string(value);
    return text;
}

// Gives an empty text for a role that has no configuration; DrawVictory then puts a numbered name
// on its button.
std::string RoleName(int roleId) {
    const RoleItem* role = ConfigMgr::Instance()->GetRoleItem(roleId);
    return role ? role->LocalizedName() : "";
}

}  // namespace

// --- The rings

std::vector<int> RuntimeLedDebugTool::GetGlobalRingLedIds(int ring) {
    // The ids come in the order of the squares. Rings 0 and 1 give one light for each square, ring
    // 2 a whole group, so there an index into the list is not a square number.
    if (ring < 0 || ring >= RingCount) throw std::out_of_range("ring");
    std::vector<int> leds;
    for (int square = 0; square < LedAddressing::SquareCount; ++square) {
        if (ring == 0)
            leds.push_back(LedAddressing::PathLed(square));
        else if (ring == 1)
            leds.push_back(LedAddressing::PropertyOwnerLed(square));
        else
            for (const int led : LedAddressing::PropertyLevelLeds(square)) leds.push_back(led);
    }
    return leds;
}

// The board counts the four level lights of a square as one step, so each ring has as many steps.
Protocol::EffectSpec RuntimeLedDebugTool::BuildGlobalRingSpec(int ring, const RingEffect& effect) {
    // Checks the values against their ranges and throws before a spec exists. RunGlobalRings
    // relies on this to refuse bad input while the old effects are still running.
    if (ring < 0 || ring >= RingCount) throw std::out_of_range("ring");
    Check(effect.start, 0, 35, "起点须为 0–35");
    Check(effect.repeat, 0, 63, "播放次数须为 0–63，0 表示无限循环");
    // Each ring has an actor id of its own, GlobalActorStart plus 0, 1 or 2, so that the effect of
    // one ring can be replaced without touching the other two.
    const int actor = GlobalActorStart + ring;
    const LedTransport::EffectRange range = {.ledStart = effect.start,
                                             .ledCount = LedAddressing::SquareCount,
                                             .ledType = RingTypes[ring],
                                             .repeat = effect.repeat,
                                             .retain = effect.retain,
                                             .clockwise = effect.clockwise};
    // Fill is timed by the period of a whole cycle and not by the time for one step, so it
    // branches off before the step time is checked.
    if (effect.type == EffectType::Fill)
        return LedTransport::BuildFillEffectSpec(actor, range, effect.milliseconds, effect.keyframes,
                                                 effect.uniform, effect.step);
    if (effect.type != EffectType::Marquee && effect.type != EffectType::Expand)
        throw std::invalid_argument("全局三圈支持跑马、扩散、FILL");
    Check(effect.milliseconds, 20, 65535, "每格时间须为 20–65535 ms");
    // Width and acceleration matter to Marquee alone, and ReadRing reads them only for it. The
    // acceleration has to fit a signed 16-bit number.
    if (effect.type == EffectType::Marquee) {
        using Short = std::numeric_limits<std::int16_t>;
        Check(effect.width, 1, 36, "跑马亮灯宽度须为 1–36 格");
        Check(effect.acceleration, Short::min(), Short::max(), "每步变速须为 -32768–32767 ms");
    }
    // This holds for Marquee too, for which ReadRing leaves the default of RingEffect in place;
    // that default must therefore stay within 0 to 255.
    Check(effect.minBrightness, 0, 255, "最低亮度须为 0–255");
    return LedTransport::BuildEffectSpec(
        effect.type, actor, range, effect.color, effect.milliseconds,
        {.minBrightness = effect.minBrightness, .dutyPct = effect.width, .accelMs = effect.acceleration});
}

// Turns the typed texts into values and leaves their ranges to BuildGlobalRingSpec. Only the
// fields of the chosen effect are parsed, so a half-typed acceleration does not keep Expand from
// playing.
RuntimeLedDebugTool::RingEffect RuntimeLedDebugTool::ReadRing(const RingInput& input) const {
    const auto number = &LightTestInput::Number;
    RingEffect effect = {.type = RingEffects[input.effect],
                         .clockwise = input.clockwise,
                         .retain = input.retain,
                         .uniform = input.uniform,
                         .step = input.step};
    const bool fill = effect.type == EffectType::Fill;
    if (fill && !FirmwareCompatibility::SupportsFill())
        throw std::runtime_error("当前棋盘未确认支持 FILL，请先连接支持 FILL 的固件");
    // The other effects have a single colour. It goes through the same parser as one frame at time
    // 0, so colours are read alike everywhere. front() below needs at least one frame, which is
    // why DrawKeyframes never lets frameCount fall under 1.
    effect.keyframes = fill ? ParseFillKeyframes(input.colors, input.times, input.frameCount)
                            : ParseFillKeyframes(input.colors, {"0"}, 1);
    effect.color = effect.keyframes.front().color;
    effect.start = number(input.start, "起点");
    // Period and step time are kept as separate texts, so changing the effect back and forth loses
    // neither. Both end up in milliseconds, whose meaning therefore depends on the type.
    effect.milliseconds = number(fill ? input.fillPeriodMs : input.stepMs, "时间");
    effect.repeat = number(input.repeat, "次数");
    if (effect.type == EffectType::Marquee) {
        effect.width = number(input.width, "亮灯宽度");
        effect.acceleration = number(input.acceleration, "每步变速");
    }
    if (effect.type == EffectType::Expand) effect.minBrightness = number(input.minBrightness, "最低亮度");
    return effect;
}

// Plays count rings from first on: (0, 3) is all of them, (2, 1) the last one alone.
void RuntimeLedDebugTool::RunGlobalRings(int first, int count) {
    Attempt("参数错误：", [&] {
        // All specs are built before anything is stopped. If the third ring has a bad number, the
        // exception leaves here with all three rings still playing what they played before.
        std::vector<Protocol::EffectSpec> specs;
        for (int ring = first; ring < first + count; ++ring)
            specs.push_back(BuildGlobalRingSpec(ring, ReadRing(ringInputs[static_cast<std::size_t>(ring)])));
        StopVictory();
        StopBasic();
        // Only the rings about to be played are stopped; the others keep their effect.
        for (int ring = first; ring < first + count; ++ring) {
            StopRing(ring);
            ringActive[static_cast<std::size_t>(ring)] = true;
        }
        // The specs go out in one call, so that several rings start as one batch and not one after
        // the other.
        Write([&] { LedTransport::StartEffects(specs); });
        message = count == RingCount ? "三圈已批量发送；可继续独立调整任意一圈。"
                                     : std::string(RingNames[first]) + "已发送；其他圈保持原效果。";
        for (int i = 0; i < count; ++i) {
            // specs counts from 0 while rings count from first: for ring 2 alone, specs[0] belongs
            // to RingNames[2].
            const auto& spec = specs[static_cast<std::size_t>(i)];
            engine::LogInfo("[灯效测试][全局] {0} type={1} param1=0x{2:X8} extra=[{3}]", RingNames[first + i],
                            Protocol::EffectSpec::EffectType_Name(spec.type()), spec.param1(),
                            Joined(spec.extra()));
        }
    });
}

// Hard changes share the cycle evenly; blended colours reach its end.
void RuntimeLedDebugTool::RedistributeFrameTimes(RingInput& input) {
    const int count = input.frameCount;
    for (int i = 0; i < count; ++i) {
        // Four frames get 0, 64, 128, 192 with hard changes and 0, 85, 170, 255 when blended. The
        // max keeps a single blended frame from dividing by zero; its time is 0.
        const int time = input.step ? 256 * i / count : 255 * i / std::max(count - 1, 1);
        input.times[static_cast<std::size_t>(i)] = std::to_string(time);
    }
}

void RuntimeLedDebugTool::DrawRings(Gui& gui) {
    // While a ring's keyframes are being edited, their page takes the place of this one. A value
    // of -1 means that none is open.
    if (editingFillRing >= 0) return DrawKeyframes(gui, editingFillRing);
    gui.SetFontSize(Small);
    for (int ring = 0; ring < RingCount; ++ring) DrawRing(gui, ring);
    if (gui.Button({20, 584, 420, 40}, "三圈同时播放 / 应用")) RunGlobalRings(0, RingCount);
    if (gui.Button({455, 584, 420, 40}, "全部停止并恢复")) {
        StopTest();
        message = "已停止全部测试并恢复灯色。";
    }
    gui.Label({20, 629, 860, 50}, message + "\n等级圈：每格四颗星灯成组；次数 0=无限，1–63=有限。");
}

// Draws one column and acts on its clicks in the same pass. Columns are 290 apart, so the rings
// start at x = 20, 310 and 600.
void RuntimeLedDebugTool::DrawRing(Gui& gui, int ring) {
    const auto index = static_cast<std::size_t>(ring);
    RingInput& input = ringInputs[index];
    const float x = 20 + 290.0f * ring;
    // Sets the font back to Small after the input, since the labels and buttons that follow count
    // on it.
    const auto field = [&](float y, const char* name, std::string& text) {
        gui.Label({x + 5, y + 3, 125, 35}, name);
        gui.SetFontSize(Typed);
        Field(gui, {x + 130, y, 140, 35}, text);
        gui.SetFontSize(Small);
    };
    // The button shows the present state, not the one a click leads to.
    const auto either = [&](const engine::Rect& place, const char* yes, const char* no, bool& value) {
        if (gui.Button(place, value ? yes : no)) value = !value;
    };

    gui.Box({x, 112, 275, 460});
    gui.Label({x + 5, 117, 265, 30}, std::string(RingNames[ring]) + (ringActive[index] ? " · 已发送" : ""));
    // RingCount also serves as the number of effects here, as both are three. Adding an effect to
    // RingEffects means giving this cycle a count of its own.
    if (gui.Button({x + 5, 151, 265, 36}, std::string(RingEffectNames[input.effect]) + " ▶"))
        input.effect = (input.effect + 1) % RingCount;
    // Read after the button, so that a click shows the fields of the new effect in the same pass.
    const EffectType effect = RingEffects[input.effect];
    const bool fill = effect == EffectType::Fill;
    // This is the same text as the first keyframe's colour, so a change on either page appears on
    // the other.
    field(195, fill ? "首帧 HEX" : "颜色 HEX", input.colors[0]);
    field(235, fill ? "周期 ms" : "每格 ms", fill ? input.fillPeriodMs : input.stepMs);
    field(275, "起点 0–35", input.start);
    field(315, "次数 0=循环", input.repeat);
    either({x + 5, 355, 130, 35}, "顺时针", "逆时针", input.clockwise);
    either({x + 140, 355, 130, 35}, "结束保留", "结束熄灭", input.retain);

    if (effect == EffectType::Expand) {
        field(397, "最低亮度", input.minBrightness);
        gui.Label({x + 5, 442, 265, 65}, "亮度 0–255\n沿整圈逐格渐暗扩展");
    } else if (fill) {
        either({x + 5, 397, 130, 36}, "整圈同色", "沿圈分布", input.uniform);
        either({x + 140, 397, 130, 36}, "颜色硬切", "平滑渐变", input.step);
        // The rest of this page is still drawn; DrawRings changes to the keyframes with its next
        // call.
        if (gui.Button({x + 5, 442, 265, 38}, Format("编辑 {0} 个颜色关键帧", input.frameCount)))
            editingFillRing = ring;
        gui.Label({x + 5, 485, 265, 30}, "真实 FILL，支持 1–8 色");
    } else {
        field(397, "亮灯宽度", input.width);
        field(437, "变速 ms/步", input.acceleration);
        gui.Label({x + 5, 480, 265, 40}, "宽度 1–36；负变速=加速");
    }

    // Edits reach the board only through this button or the one for all three rings. Until then a
    // running effect keeps its former values.
    if (gui.Button({x + 5, 526, 130, 38}, "播放 / 应用")) RunGlobalRings(ring, 1);
    if (gui.Button({x + 140, 526, 130, 38}, "停止 / 恢复")) {
        StopRing(ring);
        message = std::string(RingNames[ring]) + "：已停止并恢复灯色。";
    }
}

void RuntimeLedDebugTool::DrawKeyframes(Gui& gui, int ring) {
    RingInput& input = ringInputs[static_cast<std::size_t>(ring)];
    gui.Label({20, 115, 590, 35}, std::string(RingNames[ring]) + " · FILL 颜色关键帧");
    if (gui.Button({660, 112, 215, 40}, "返回三圈参数")) editingFillRing = -1;
    gui.Label({20, 165, 245, 35}, Format("关键帧 {0}/8", input.frameCount));
    // Removing a frame only hides the last one: its texts stay in the arrays, and the other times
    // stay as they were.
    if (gui.Button({265, 160, 65, 40}, "−")) input.frameCount = std::max(input.frameCount - 1, 1);
    // The number of time slots is the upper limit. A new frame's slot may hold a time that is too
    // early, and times must increase, so all of them are spread anew, typed ones included.
    if (gui.Button({340, 160, 65, 40}, "+") && input.frameCount < static_cast<int>(input.times.size())) {
        ++input.frameCount;
        RedistributeFrameTimes(input);
    }
    if (gui.Button({440, 160, 200, 40}, "时刻均分")) RedistributeFrameTimes(input);
    gui.SetFontSize(Small);
    gui.Label({20, 210, 860, 55}, "时刻 0–255 对应一轮周期，必须递增；颜色填六位 HEX。000000=灭灯。");
    gui.SetFontSize(Large);
    for (int i = 0; i < input.frameCount; ++i) {
        const auto frame = static_cast<std::size_t>(i);
        // Two columns of four: frame index 5 is in column 1, row 1, at x = 455 and y = 337.
        const int column = i / 4, row = i % 4;
        const float x = 20 + 435.0f * column, y = 280 + 57.0f * row;
        gui.Label({x, y + 5, 35, 40}, std::to_string(i + 1));
        Field(gui, {x + 35, y, 85, 40}, input.times[frame], 3);
        Field(gui, {x + 130, y, 220, 40}, input.colors[frame], 7);
        Swatch(gui, {x + 370, y + 4, 35, 32}, input.colors[frame]);
    }
    gui.SetFontSize(Small);
    gui.Label({20, 525, 855, 65},
              "修改后回到三圈页点击播放 / 应用。渐变循环建议首尾同色；硬切可用“时刻均分”。");
    gui.Label({20, 610, 855, 60}, message);
}

// --- The winner's lights

void RuntimeLedDebugTool::RunVictoryTest() {
    // Starts the same combination as the winner's window, after ending every other test. It either
    // runs whole or is taken back: an exception and a part that did not start both lead to
    // StopVictory.
    StopTest();
    try {
        Write([this] {
            // The ids are kept as effects in victoryActors, which is also how DrawVictory knows
            // that the test is running.
            for (const int actor : UIWin::StartWinnerLightCombination(victoryRoleId))
                victoryActors.emplace_back(actor);
        });
    } catch (const std::exception& error) {
        StopVictory();
        message = std::string("胜利灯效启动失败：") + error.what();
        return;
    }
    std::vector<int> actors;
    for (const LedEffect& effect : victoryActors) actors.push_back(effect.ActorId());
    // One negative id is enough to count the start as failed, so the smallest decides.
    // std::ranges::min needs at least one element, so the combination has to name an actor.
    if (std::ranges::min(actors) < 0) {
        StopVictory();
        message = "灯效未完整启动；请在当前技能演出结束后重试。";
        return;
    }
    message = "已发送胜利组合，角色：" + RoleName(victoryRoleId) + "。";
    engine::LogInfo("[灯效测试][胜利] role={0} actors={1}", victoryRoleId, Joined(actors));
}

void RuntimeLedDebugTool::DrawVictory(Gui& gui) {
    gui.Label({20, 125, 855, 80},
              "与 UIWin 共用灯效：归属 + 等级灯原生 Rainbow（1.8 秒），地块 0–35 "
              "按胜利角色颜色呼吸（1.8 秒）。");
    // Roles are numbered from 1, one for each player colour. Their buttons are 218 apart: role 1
    // at x = 20, role 2 at 238.
    for (int id = 1; id <= static_cast<int>(GameConst::PlayerLEDRGBColors.size()); ++id) {
        const bool chosen = id == victoryRoleId;
        std::string name = RoleName(id);
        if (name.empty()) name = Format("角色 {0}", id);
        if (!gui.Button({20 + 218.0f * (id - 1), 235, 210, 65}, (chosen ? "✓ " : "") + name,
                        {.active = chosen}))
            continue;
        victoryRoleId = id;
        // A running test starts again at once with the new role's colour; otherwise the choice
        // waits for the play button.
        if (!victoryActors.empty()) RunVictoryTest();
    }
    gui.Label({20, 330, 855, 70},
              "内圈由棋盘原生 Rainbow 生成循环彩虹。\n播放中点击角色，可立即切换呼吸圈颜色。");
    if (gui.Button({20, 440, 420, 65}, "播放胜利灯效组合")) RunVictoryTest();
    if (gui.Button({455, 440, 420, 65}, "停止并恢复灯色")) {
        StopTest();
        message = "已停止胜利测试并恢复灯色。";
    }
    gui.Label({20, 555, 855, 105}, message);
}

}  // namespace Zantor
