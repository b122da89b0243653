#include "engine/ApiGuard.h"

#include "engine/EngineResult.h"
#include "engine/EngineState.h"

#include <algorithm>
#include <iterator>

using namespace Engine;

namespace {

constexpr int atWork = ReadingImage | Recognising | PageRun | WritingText | RegionWork;
constexpr int recognition = Prepared | Recognising;

// A call is refused while one of the forbidden flags is set or one of the needed ones is not.
struct ApiRule {
    int api, forbidden, needed;
};

constexpr ApiRule rules[] = {
    {Api::LoadKnowledge, Failed | recognition, 0},
    {Api::Interrupt, Failed, Prepared},
    {Api::EndPage, Failed | atWork | Prepared, Session},
    {Api::EndSession, Failed | atWork, Session},
    {Api::PageText, Failed, Session},
    {Api::Shutdown, 0, Ready},
    {Api::ReadPageImage, Failed, PageSet},
    {Api::CreatePageRegion, Failed, Session},
    {Api::ProcessPageImage, Failed | atWork, HasImage},
    {Api::Recognize, Failed | Recognising, Prepared},
    {Api::SetPage, Failed | atWork | PageSet, Session},
    {Api::PrepareRecognize, Failed | recognition, Session},
    {Api::UnloadLanguages, Failed | recognition, 0},
    {Api::DeleteRegions, Failed | atWork, Session},
    {Api::CreateRegion, Failed | recognition, 0},
    {Api::SetParameters, Failed, 0},
    {Api::Startup, Failed | Ready, 0},
    {Api::StartSession, Failed, Ready},
};

int refusedCalls = 0;

} // namespace

int Eng_CheckApi(int api) {
    const auto rule =
        std::find_if(std::begin(rules), std::end(rules), [api](const ApiRule& r) { return r.api == api; });
    const int flags = Eng_GetState(State::Flags);
    if (!(flags & rule->forbidden) && (flags & rule->needed) == rule->needed) return Result::Ok;
    refusedCalls++;
    return Result::NotNow;
}

int Eng_RefusedCalls() { return refusedCalls; }

int Eng_ResultOfFatalError(const EngineFatalError& error) { return error.code < 0 ? error.code : int(Result::Failure); }
