import type { SlideRendererOptions } from '@aiden0z/pptx-renderer'

type Charts = NonNullable<SlideRendererOptions['chartInstances']>
export type Chart = Parameters<Charts['add']>[0]
