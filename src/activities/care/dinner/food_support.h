#pragma once
// Finds what a bite leaves without support, so that it is removed, too: pieces that would fall, and thin strips.
//
// It works on the grid of the dish's checkpoints, by connected components (flood fill). Each component of the whole dish
// stands on its lowest part, the base. What is no longer connected to a base would fall.
#include "engine/objects/vectors.h"

#include <functional>
#include <vector>

namespace Plumo {

class CanvasEvaluation;

class FoodSupport {
public:
    void Reset(const CanvasEvaluation& dish); // a new, whole dish
    // The checkpoints that would fall now, column by column from the bottom.
    std::vector<engine::Vector2> FindUnsupported(const CanvasEvaluation& dish) const;
    // The checkpoints that were eaten since the last call, together with all their neighbours; in the same order.
    std::vector<engine::Vector2> TakeFullyEaten(const CanvasEvaluation& dish);

private:
    using Cell = glm::ivec2;
    using Piece = std::vector<int>; // checkpoints

    int& IndexAt(Cell cell) { return m_Index[size_t(cell.x * m_Size.y + cell.y)]; }
    template <class Visit> void VisitAround(int point, int reach, Visit visit) const;
    std::vector<Piece> FindConnected(const std::function<bool(int)>& isPart) const;

    std::vector<Cell> m_Cells; // of the checkpoints
    Cell m_Size{0};
    std::vector<int> m_Index; // of the checkpoints, by cell
    std::vector<bool> m_IsBase, m_IsFullyEaten;
};

} // namespace Plumo
