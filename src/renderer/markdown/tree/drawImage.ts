import { h } from 'vue'
import { isSvgData } from '../images/imageAddress'
import MdImage from '../images/MdImage.vue'

/** Drawings show in their own size, photographs as thumbnails. */
export const drawImage = (url: string) => h(MdImage, { url, fluid: isSvgData(url) })
