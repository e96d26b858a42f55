#pragma once

namespace tovan {

/// How many pixels of the screen lie along one unit of the suite's coordinates. Windows, rectangles
/// and fonts keep their numbers at every scale; what is painted for the screen has more pixels and
/// so finer text, shapes and icons.
double screenScale();
/// For what is made from now on.
void setScreenScale(double scale);

/// Dots per inch, for fonts whose height is given in points (LOGPIXELSY). 96 is normal; more is for
/// people who want larger texts, while everything else keeps its size.
int textResolution();
void setTextResolution(int dotsPerInch);

}  // namespace tovan
