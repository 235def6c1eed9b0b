/** What the page learns about its window. */
export interface WindowExpandedState {
  isMaximized: boolean
  isFullScreen: boolean
}
