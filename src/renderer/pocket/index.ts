/** Pages that host the pocket find how in it, and what passes between them in `types`. */
export { default as InspirationPocket } from './InspirationPocket.vue'
