export { default as VueMarkdown } from './VueMarkdown.vue'
