export const ZOOM_MIN = 0.2
export const ZOOM_MAX = 2
export const ZOOM_STEP = 0.05
