/*
 * Copies what COM objects of an engine tell into plain structs, so that the code that words texts
 * need not know which engine it has. The engine is a template parameter that supplies the
 * interface types. Each call reads afresh, and the result does not follow later changes.
 */
#pragma once

#include "engine/interfaces/engine_values.h"
#include "plugins/framework/run_texts.h"
#include "plugins/framework/simulated_recorder.h"

/// Objects of either engine as values.
namespace tovan::plugin {

template <class Engine>
DriveFacts factsOf(const ComPtr<typename Engine::IDriveQv>& which, std::u16string_view language) {
    using Drive = typename Engine::DriveQv;
    using Disc = typename Engine::IDiscQv;
    // The facts need the fuller interface; without it they keep their defaults.
    const auto drive = which.template query<Drive>();
    if (!drive) return {};

    BSTR description;
    BSTR program;
    // Starts as true, so that a drive counts as free if the call leaves the value alone.
    VARIANT_BOOL available = true;
    ComPtr<Disc> disc;
    drive->GetDescription(language, &description);
    drive->IsAvailable(&program, &available);
    drive->get_Disc(DIT_Normal, &disc);
    // `busyProgram` is filled only while the drive is not available. `blankDisc` names a type only
    // for a disc that reports itself blank; a written one gives MPT_None.
    return {.path = valueOf(drive, &Drive::get_Path).str(),
            .description = description.str(),
            .busyProgram = available ? u"" : program.str(),
            .writes = valueOf(drive, &Drive::get_SupportedMedia),
            .blankDisc =
                isSet(disc, &Disc::get_Blank) ? valueOf(disc, &Disc::get_PhysicalType) : MPT_None,
            .form = discForm(drive.get())};
}

template <class Engine>
bool hasBluRayRecorder(const ComPtr<typename Engine::IEngineQv>& engine) {
    using Drive = typename Engine::DriveQv;
    for (LONG index = 0; index < valueOf(engine, &Engine::IEngineQv::get_DriveCount); ++index) {
        ComPtr<typename Engine::IDriveQv> found;
        engine->get_Drive(index, &found);
        const auto drive = found.template query<Drive>();
        // Both flags have to be set on the same drive; one recorder and another drive with only
        // the second flag do not add up.
        if (isSet(drive, &Drive::get_Recorder) && isSet(drive, &Drive::get_BDRecorder)) return true;
    }
    return false;
}

/// `drive` is where the work is done; none for folders.
template <class Source>
Progress progressOf(const ComPtr<Source>& source, IUnknown* drive = nullptr) {
    // Each value takes a call of its own, so a task that is moving may give figures of slightly
    // different moments. `form` comes from the drive, not from the source.
    return {.percent = valueOf(source, &Source::get_Percent),
            .secondsLeft = valueOf(source, &Source::get_TimeLeft),
            .phase = JobPhase{valueOf(source, &Source::get_Phase)},
            .current = valueOf(source, &Source::get_Current),
            .total = valueOf(source, &Source::get_total),
            .currentKB = valueOf(source, &Source::get_CurrentKB),
            .totalKB = valueOf(source, &Source::get_TotalKB),
            .currentFile = valueOf(source, &Source::get_CurrentFile),
            .currentSpeed = valueOf(source, &Source::get_CurrentSpeed),
            .targetSpeed = valueOf(source, &Source::get_TargetSpeed),
            .form = discForm(drive)};
}

}  // namespace tovan::plugin
