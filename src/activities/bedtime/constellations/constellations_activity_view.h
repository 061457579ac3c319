#pragma once
// The constellations: the child joins the stars of a dragon or a flower, one after the other, and each plays a phrase of
// music; then their picture appears. The states do the rest (constellation_states.h).
#include "flow/activity_view.h"

namespace Plumo {

class ConstellationsActivityView final : public ActivityView {
public:
    static void Describe(engine::Type<ConstellationsActivityView>& type) { type.Inherits<ActivityView>(); }
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
};

} // namespace Plumo
