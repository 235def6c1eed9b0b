/** The editor of a canvas hosts it; what it offers is typed in `canvasData/chat/types`. */
export { default as CanvasChatSidebar } from './panel/CanvasChatSidebar.vue'
