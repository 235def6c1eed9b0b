/*
 * Builds a presentation package with one master, one layout, one theme and a slide for each text.
 * Slide names, ids and relationships are all derived from the order of the texts, and the parts
 * find one another only while these agree. Small helpers make the shared markup, and the constants
 * fill the theme. Texts enter the markup unescaped, so they have to be valid XML.
 */
import { OFFICE, XML, contentTypes, pack, relationships } from './openXml'

const MAIN = 'http://schemas.openxmlformats.org/presentationml/2006/main'
const DRAWING = 'http://schemas.openxmlformats.org/drawingml/2006/main'

/**
 * The root group is required even without shapes, as on the layout. It takes id 1, so `textShape`
 * uses 2.
 */
const shapeTree = (shapes = '') =>
  '<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr>' +
  '<p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>' +
  `${shapes}</p:spTree></p:cSld>`

/**
 * Lengths are in EMU, 914400 to the inch: the box begins one inch from the left and the top and
 * measures 10 by 2 inches. `sz` is in hundredths of a point, so 4000 makes 40 pt. The fixed id
 * allows one such shape in a tree.
 */
const textShape = (text: string) =>
  '<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr>' +
  '<a:xfrm><a:off x="914400" y="914400"/><a:ext cx="9144000" cy="1828800"/></a:xfrm>' +
  '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="E7F8F1"/></a:solidFill></p:spPr>' +
  `<p:txBody><a:bodyPr/><a:lstStyle/><a:p><a:r><a:rPr lang="zh-CN" sz="4000"/><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`

/**
 * Declares all three prefixes on every root, since the fragments put into it use them without
 * declaring them.
 */
const pml = (tag: string, content: string) =>
  `${XML}<p:${tag} xmlns:a="${DRAWING}" xmlns:r="${OFFICE}" xmlns:p="${MAIN}">${content}</p:${tag}>`

/**
 * Ties the colour names used on slides to those of the theme. Layout and slides take this map over
 * with `masterClrMapping`.
 */
const COLOUR_MAP =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>'

/**
 * The format prescribes this order of colours, and `Object.entries` keeps it as written.
 */
const COLOURS = Object.entries({
  dk1: '000000',
  lt1: 'FFFFFF',
  dk2: '44546A',
  lt2: 'E7E6E6',
  accent1: '4472C4',
  accent2: 'ED7D31',
  accent3: 'A5A5A5',
  accent4: 'FFC000',
  accent5: '5B9BD5',
  accent6: '70AD47',
  hlink: '0563C1',
  folHlink: '954F72',
})
  .map(([name, value]) => `<a:${name}><a:srgbClr val="${value}"/></a:${name}>`)
  .join('')

const FONT = '<a:latin typeface="Arial"/><a:ea typeface=""/><a:cs typeface=""/>'
/**
 * The format wants at least three entries in each style list. `phClr` stands for the colour of
 * whichever shape uses the style.
 */
const FILLS = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>'.repeat(3)
/**
 * 6350 EMU is half a point.
 */
const LINES = '<a:ln w="6350"><a:solidFill><a:schemeClr val="phClr"/></a:solidFill></a:ln>'.repeat(
  3,
)
const EFFECTS = '<a:effectStyle><a:effectLst/></a:effectStyle>'.repeat(3)

/**
 * @param declaredMasters more than one names masters that the file doesn't hold
 * @param backdrop a text that the master puts on all slides
 */
export function makePptx(slides: string[], declaredMasters = 1, backdrop = ''): Promise<Buffer> {
  // Calls `make` for each slide in order; index 0 is `slide1`. Content types, relationships and
  // parts all get their names here, so they can't drift apart.
  const each = <T>(make: (name: string, text: string, index: number) => T) =>
    slides.map((text, index) => make(`slide${index + 1}`, text, index))
  // These go into the content types alone. With 3, `slideMaster2.xml` and `slideMaster3.xml` are
  // declared, yet only the first is packed.
  const masters = Array.from({ length: declaredMasters }, (_, index) => [
    `ppt/slideMasters/slideMaster${index + 1}.xml`,
    'presentationml.slideMaster',
  ])
  // Slide ids start at 256, the lowest that the format allows. `rId1` belongs to the master, so
  // the first slide is `rId2`. That holds only while the presentation's relationships list the
  // master, then the slides, then the theme.
  const slideIds = each((_, __, index) => `<p:sldId id="${256 + index}" r:id="rId${index + 2}"/>`)
  // An `rId1` in any of these parts means the first entry of that part's own relationships: the
  // master for the presentation, the layout for the master. Reordering such a list breaks the
  // reference.
  return pack({
    '[Content_Types].xml': contentTypes({
      'ppt/presentation.xml': 'presentationml.presentation.main',
      'ppt/slideLayouts/slideLayout1.xml': 'presentationml.slideLayout',
      'ppt/theme/theme1.xml': 'theme',
      ...Object.fromEntries(masters),
      ...Object.fromEntries(each((name) => [`ppt/slides/${name}.xml`, 'presentationml.slide'])),
    }),
    '_rels/.rels': relationships([['officeDocument', 'ppt/presentation.xml']]),
    'ppt/_rels/presentation.xml.rels': relationships([
      ['slideMaster', 'slideMasters/slideMaster1.xml'],
      ...each((name): [string, string] => ['slide', `slides/${name}.xml`]),
      ['theme', 'theme/theme1.xml'],
    ]),
    'ppt/presentation.xml': pml(
      'presentation',
      '<p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="rId1"/></p:sldMasterIdLst>' +
        `<p:sldIdLst>${slideIds.join('')}</p:sldIdLst><p:sldSz cx="12192000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/>`,
    ),
    'ppt/slideMasters/slideMaster1.xml': pml(
      'sldMaster',
      `${shapeTree(backdrop && textShape(backdrop))}${COLOUR_MAP}<p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="rId1"/></p:sldLayoutIdLst>` +
        '<p:txStyles><p:titleStyle/><p:bodyStyle/><p:otherStyle/></p:txStyles>',
    ),
    'ppt/slideMasters/_rels/slideMaster1.xml.rels': relationships([
      ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      ['theme', '../theme/theme1.xml'],
    ]),
    'ppt/slideLayouts/slideLayout1.xml': pml(
      'sldLayout',
      `${shapeTree()}<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>`,
    ),
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': relationships([
      ['slideMaster', '../slideMasters/slideMaster1.xml'],
    ]),
    'ppt/theme/theme1.xml':
      `${XML}<a:theme xmlns:a="${DRAWING}" name="Plain"><a:themeElements><a:clrScheme name="Plain">${COLOURS}</a:clrScheme>` +
      `<a:fontScheme name="Plain"><a:majorFont>${FONT}</a:majorFont><a:minorFont>${FONT}</a:minorFont></a:fontScheme>` +
      `<a:fmtScheme name="Plain"><a:fillStyleLst>${FILLS}</a:fillStyleLst><a:lnStyleLst>${LINES}</a:lnStyleLst>` +
      `<a:effectStyleLst>${EFFECTS}</a:effectStyleLst><a:bgFillStyleLst>${FILLS}</a:bgFillStyleLst></a:fmtScheme></a:themeElements></a:theme>`,
    ...Object.fromEntries(
      each((name, text) => [
        `ppt/slides/${name}.xml`,
        pml('sld', `${shapeTree(textShape(text))}<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>`),
      ]),
    ),
    ...Object.fromEntries(
      each((name) => [
        `ppt/slides/_rels/${name}.xml.rels`,
        relationships([['slideLayout', '../slideLayouts/slideLayout1.xml']]),
      ]),
    ),
  })
}
