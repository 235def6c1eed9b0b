import { buildPresentation, renderSlide } from '@aiden0z/pptx-renderer'
import type { PresentationData, SlideHandle } from '@aiden0z/pptx-renderer'
import type JSZip from 'jszip'
import { ArrangedCharts } from './charts/arrangeCharts'
import { mendCharts } from './charts/mendCharts'

/** A chart or diagram as the text of a document names it. */
export interface Graphic {
  reference: string
  kind: string
  width: number
  height: number
}

const FORMATS = 'http://schemas.openxmlformats.org'
const RELATION = `${FORMATS}/officeDocument/2006/relationships`
const NAMESPACES = Object.entries({
  a: `${FORMATS}/drawingml/2006/main`,
  c: `${FORMATS}/drawingml/2006/chart`,
  dgm: `${FORMATS}/drawingml/2006/diagram`,
  p: `${FORMATS}/presentationml/2006/main`,
  r: RELATION,
})
  .map(([prefix, name]) => `xmlns:${prefix}="${name}"`)
  .join(' ')
const COLOURS = [1, 2, 3, 4, 5, 6].map((number) => `accent${number}="accent${number}"`).join(' ')

const pml = (tag: string, content: string) => `<p:${tag} ${NAMESPACES}>${content}</p:${tag}>`
const relation = (type: string, target: string) =>
  `<Relationship Id="${type}" Type="${RELATION}/${type}" Target="${target}"/>`
const relations = (one: string) => `<Relationships>${one}</Relationships>`

/** A deck whose only slide holds nothing but a graphic of the document, in that one's colours. */
async function deckWith(document: JSZip, graphic: Graphic): Promise<PresentationData> {
  const { reference, kind, width, height } = graphic
  const names = Object.keys(document.files).filter((name) =>
    /^word\/(?:charts|diagrams|theme)\/.*\.(?:xml|rels)$/.test(name),
  )
  const parts = new Map<string, string>()
  for (const name of names) parts.set(name, await document.file(name)!.async('string'))
  const partsIn = (folder: string) =>
    new Map([...parts].filter(([name]) => name.startsWith(`word/${folder}/`)))
  const charts = partsIn('charts')
  mendCharts(charts)
  const own = await document.file('word/_rels/document.xml.rels')!.async('string')
  const frame =
    `<p:graphicFrame><p:xfrm><a:off x="0" y="0"/><a:ext cx="${width}" cy="${height}"/></p:xfrm>` +
    `<a:graphic><a:graphicData uri="${kind}">${reference.replace(/\/?>$/, '/>')}</a:graphicData></a:graphic></p:graphicFrame>`
  return buildPresentation({
    contentTypes: '',
    presentation: pml('presentation', '<p:sldIdLst><p:sldId r:id="slide"/></p:sldIdLst>'),
    presentationRels: relations(relation('slide', '../word/slide.xml')),
    slides: new Map([
      ['word/slide.xml', pml('sld', `<p:cSld><p:spTree>${frame}</p:spTree></p:cSld>`)],
    ]),
    slideRels: new Map([
      [
        'word/_rels/slide.xml.rels',
        own.replace('</Relationships>', `${relation('slideLayout', 'layout.xml')}$&`),
      ],
    ]),
    slideLayouts: new Map([['word/layout.xml', pml('sldLayout', '')]]),
    slideLayoutRels: new Map([
      ['word/_rels/layout.xml.rels', relations(relation('slideMaster', 'master.xml'))],
    ]),
    slideMasters: new Map([
      [
        'word/master.xml',
        pml('sldMaster', `<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" ${COLOURS}/>`),
      ],
    ]),
    slideMasterRels: new Map([
      ['word/_rels/master.xml.rels', relations(relation('theme', 'theme/theme1.xml'))],
    ]),
    themes: partsIn('theme'),
    media: new Map(),
    charts,
    chartRels: charts,
    chartStyles: charts,
    chartColors: charts,
    diagramDrawings: partsIn('diagrams'),
  })
}

export async function drawGraphic(document: JSZip, graphic: Graphic): Promise<SlideHandle> {
  const deck = await deckWith(document, graphic)
  return renderSlide(deck, deck.slides[0]!, { chartInstances: new ArrangedCharts(), pdfjs: false })
}
