export { default as VueMarkdown } from './VueMarkdown.vue'
export { default as MdImage } from './images/MdImage.vue'
