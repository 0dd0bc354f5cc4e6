/**
 * Declares which aids a drawing view offers and what snapping and gluing may catch on.
 * `Views.setView` replaces one field of `ViewSwitches` at a time, and the three nested records are
 * such fields.
 */
export interface SnapTo {
  rulers: boolean;
  grid: boolean;
  alignment: boolean;
  extensions: boolean;
  geometry: boolean;
  guides: boolean;
  intersections: boolean;
  handles: boolean;
  vertices: boolean;
  connPoints: boolean;
}

export interface GlueTo {
  geometry: boolean;
  guides: boolean;
  handles: boolean;
  vertices: boolean;
  connPoints: boolean;
}

/** The extension lines that snapping offers. */
export interface SnapExtensions {
  boxExt: boolean;
  centerAxes: boolean;
  segEnd: boolean;
  segMid: boolean;
  linear: boolean;
  curve: boolean;
  perp: boolean;
  ellipseCenter: boolean;
  isometric: boolean;
  /** Degrees. */
  isoAngle: number;
}

export interface ViewSwitches {
  rulers: boolean;
  grid: boolean;
  guides: boolean;
  pageBreaks: boolean;
  connPoints: boolean;
  autoConnect: boolean;
  snap: boolean;
  glue: boolean;
  /** Screen pixels. */
  snapStrength: number;
  dynamicGrid: boolean;
  /**
   * To change one target, pass the whole record with the others copied over: `setView` doesn't
   * merge inside it.
   */
  snapTo: SnapTo;
  glueTo: GlueTo;
  snapExt: SnapExtensions;
}
