import { readFileSync } from 'node:fs'
import path from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { readPreview } from '../support/readPreview'
import { useStage } from '../support/useStage'
import { readChart, watchCharts } from './chartTexts'
import { add, makeDeck, SLIDE } from './makeDeck'
import { serveFiles } from './serveFiles'
import type { Files } from './serveFiles'

const stage = useStage('tests/previews/stage.ts')
const files: Files = {}

beforeAll(async () => {
  await serveFiles(stage.page, files)
  await watchCharts(stage.page)
  await stage.page.evaluate(() => window.previews.setLocale('zh-CN'))
})

const see = (text: string | RegExp) => expect.poll(() => readPreview(stage.page)).toMatch(text)

async function open(name: string, deck: Buffer): Promise<void> {
  files[name] = deck
  await stage.page.evaluate((file) => void window.previews.show(file), name)
}

const LINKS = 'ppt/slides/_rels/slide1.xml.rels'
const RELATIONSHIPS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'

const link = (id: string, type: string, target: string) => (markup: string) =>
  markup.replace(
    '</Relationships>',
    `<Relationship Id="${id}" Type="${RELATIONSHIPS}/${type}" Target="${target}"/>$&`,
  )

const picture = (fill: string) =>
  `<p:pic><p:nvPicPr><p:cNvPr id="9" name=""/><p:cNvPicPr/><p:nvPr/></p:nvPicPr>${fill}` +
  '<p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="914400" cy="914400"/></a:xfrm></p:spPr></p:pic>'
const fill = (blip: string) => `<p:blipFill><a:blip ${blip}/></p:blipFill>`
const PASTED_ON_A_MAC = picture(
  '<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006">' +
    `<mc:Choice xmlns:ma="ma" Requires="ma">${fill('r:embed="rId8"')}</mc:Choice>` +
    `<mc:Fallback>${fill('r:embed="rId9"')}</mc:Fallback></mc:AlternateContent>`,
)

test.each<[string, string, Parameters<typeof makeDeck>[1]]>([
  ['a linked picture', '此处内容无法显示', { [SLIDE]: add(picture(fill('r:link="rId9"'))) }],
  ['a picture that is not there', '此处内容无法显示', { [SLIDE]: add(picture('')) }],
  [
    'a text in a place that its layout lacks',
    'First',
    {
      [SLIDE]: (m) =>
        m.replace('<p:nvPr/></p:nvSpPr>', '<p:nvPr><p:ph idx="7"/></p:nvPr></p:nvSpPr>'),
    },
  ],
  ['nothing left of it', '', { [SLIDE]: () => '' }],
  ['broken markup', '', { [SLIDE]: () => '<p:sld><a b</p:sld>' }],
  ['a star that never ends', 'First', { [SLIDE]: (m) => m.replace('"rect"', '"star60000000"') }],
])('a slide with %s stands beside all others', async (name, shown, parts) => {
  await open(`${name}.pptx`, await makeDeck(['First', 'Last'], parts))
  await see(new RegExp(`${shown}.*Last`))
  expect(await stage.page.$$eval('.task-space__slides >>> .slide', ({ length }) => length)).toBe(2)
})

test('a picture that was pasted on a Mac shows, which holds a PDF as well', async () => {
  const deck = await makeDeck(['First'], {
    [SLIDE]: add(PASTED_ON_A_MAC),
    [LINKS]: link('rId9', 'image', '../media/image1.png'),
    'ppt/media/image1.png': () =>
      readFileSync(path.resolve(import.meta.dirname, '../../resources/images/icon.png')),
  })
  await open('mac.pptx', deck)
  const widths = () =>
    stage.page.$$eval('.task-space__slides >>> img', (images) =>
      images.map(({ naturalWidth }) => naturalWidth),
    )
  await expect.poll(widths).toEqual([512])
})

const CHART = 'http://schemas.openxmlformats.org/drawingml/2006/chart'
const points = (values: (string | number)[]) =>
  values.map((value, index) => `<c:pt idx="${index}"><c:v>${value}</c:v></c:pt>`).join('')

/** A slide with nothing but a chart. */
const makeChart = (content: string) =>
  makeDeck([''], {
    [SLIDE]: add(
      '<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="9" name=""/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr>' +
        '<p:xfrm><a:off x="0" y="0"/><a:ext cx="6096000" cy="6096000"/></p:xfrm>' +
        `<a:graphic><a:graphicData uri="${CHART}"><c:chart xmlns:c="${CHART}" r:id="rId9"/></a:graphicData></a:graphic></p:graphicFrame>`,
    ),
    [LINKS]: link('rId9', 'chart', '../charts/chart1.xml'),
    'ppt/charts/chart1.xml': () =>
      `<c:chartSpace xmlns:c="${CHART}" xmlns:a="a"><c:chart>${content}</c:chart></c:chartSpace>`,
  })

test('a chart whose series name no colour takes those of the deck, around the names of its categories', async () => {
  const chart =
    '<c:plotArea><c:radarChart><c:radarStyle val="filled"/><c:ser><c:idx val="0"/>' +
    `<c:cat><c:multiLvlStrRef><c:multiLvlStrCache><c:ptCount val="3"/><c:lvl>${points(['素描', '色彩', '构成'])}</c:lvl></c:multiLvlStrCache></c:multiLvlStrRef></c:cat>` +
    `<c:val><c:numRef><c:numCache><c:ptCount val="3"/>${points([3, 2, 3])}</c:numCache></c:numRef></c:val></c:ser></c:radarChart></c:plotArea>`
  await open('chart.pptx', await makeChart(chart))
  /** The first accent of the deck, as a canvas keeps its pixels. */
  const BLUE = 0xffc47244
  const isBlue = () =>
    stage.page.$$eval(
      '.task-space__slides >>> canvas',
      ([canvas], colour) => {
        const drawn = canvas?.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
        return drawn && new Uint32Array(drawn.data.buffer).includes(colour)
      },
      BLUE,
    )
  await expect.poll(isBlue).toBe(true)
})

const series = (name: string, content = '', names = ['素描', '色彩', '构成'], values = [3, 2, 3]) =>
  `<c:ser><c:tx><c:v>${name}</c:v></c:tx>${content}<c:cat><c:strRef><c:strCache><c:ptCount val="${names.length}"/>${points(names)}</c:strCache></c:strRef></c:cat>` +
  `<c:val><c:numRef><c:numCache><c:ptCount val="${names.length}"/>${points(values)}</c:numCache></c:numRef></c:val></c:ser>`
const slice = (colour: string, index: number) =>
  `<c:dPt><c:idx val="${index}"/><c:spPr><a:solidFill><a:srgbClr val="${colour}"/></a:solidFill></c:spPr></c:dPt>`

test.each([
  [
    'columns',
    `<c:barChart>${series('作品')}${series('人数')}</c:barChart>`,
    ['#4472C4', '#ED7D31'],
  ],
  [
    'a pie with colours of its own',
    `<c:pieChart>${series('作品', ['7C3AED', 'F59E0B', '10B981'].map(slice).join(''))}</c:pieChart>`,
    ['#7C3AED', '#F59E0B', '#10B981'],
  ],
])(
  '%s stand between their title, which the file leaves open, and a legend in their colours',
  async (name, chart, colours) => {
    const frame = `<c:title/><c:plotArea>${chart}</c:plotArea><c:legend><c:legendPos val="b"/></c:legend>`
    await open(`${name}.pptx`, await makeChart(frame))
    const look = () =>
      stage.page.$$eval('.task-space__slides >>> canvas', ([canvas]) => {
        const legend = canvas
          ?.closest('.slide')!
          .querySelector<HTMLElement>('.pptx-chart-custom-legend')
        if (!canvas || !legend) return
        /** In the middle third, where no axis stands. */
        const isDrawn = (top: number, height: number) =>
          canvas
            .getContext('2d')!
            .getImageData(canvas.width / 3, top, canvas.width / 3, height)
            .data.some(Boolean)
        return {
          title: isDrawn(0, 30),
          belowLegend: isDrawn(legend.offsetTop, legend.offsetHeight),
          colours: Array.from(legend.querySelectorAll('[fill]'), (mark) =>
            mark.getAttribute('fill'),
          ),
        }
      })
    await expect.poll(look).toEqual({ title: true, belowLegend: false, colours })
  },
)

const MONTHS = Array.from({ length: 12 }, (_, month) => `2024年${month + 1}月`)
const LONG_NAMES = [
  '用户研究与需求分析',
  '信息架构与交互设计',
  '视觉风格与设计规范',
  '可用性测试与复盘',
]
const LONG_REASONS = [
  'Lack of budget for training',
  'Insufficient management support',
  'Resistance to organizational change',
  'Unclear responsibilities between teams',
]
const LARGE = '<c:txPr><a:p><a:pPr><a:defRPr sz="1800"/></a:pPr></a:p></c:txPr>'
const SHARES = [0.42, 0.33, 0.25]
const axis = (format: string, title = '') =>
  `<c:valAx>${title && `<c:title><c:tx><c:rich><a:p><a:r><a:t>${title}</a:t></a:r></a:p></c:rich></c:tx></c:title>`}<c:numFmt formatCode="${format}"/></c:valAx>`
const labels = (format: string, content = '') =>
  `<c:dLbls>${content}<c:numFmt formatCode="${format}" sourceLinked="0"/><c:showVal val="1"/><c:showPercent val="0"/></c:dLbls>`
const WHITE =
  '<c:txPr><a:p><a:pPr><a:defRPr><a:solidFill><a:srgbClr val="FFFFFF"/></a:solidFill></a:defRPr></a:pPr></a:p></c:txPr>'

test.each([
  [
    'each month below its column',
    `<c:barChart>${series('作品', '', MONTHS, [3, 2, 3])}</c:barChart>`,
    MONTHS,
  ],
  [
    'whole words of long names below narrow columns',
    `<c:barChart>${series('', '', LONG_REASONS, [3, 2, 3, 1])}</c:barChart><c:catAx>${LARGE}</c:catAx>`,
    ['organizational', 'responsibilities'],
  ],
  [
    'whole names around a web',
    `<c:radarChart>${series('作品', '', LONG_NAMES, [3, 2, 3, 1])}</c:radarChart>`,
    LONG_NAMES,
  ],
  [
    'the title of an axis beside large numbers',
    `<c:barChart>${series('销售', '', ['甲', '乙'], [9e6, 5e6])}</c:barChart>${axis('#,##0', '全年销售额合计（人民币元）')}`,
    ['全年销售额合计（人民币元）', '4,000,000', '6,000,000'],
  ],
  [
    'numbers of an axis whose format adds a "%"',
    `<c:barChart>${series('占比', '', ['甲', '乙'], [50, 30])}</c:barChart>${axis('0&quot;%&quot;')}`,
    ['50'],
  ],
  [
    'labels in a format of their own',
    `<c:barChart>${series('占比', labels('0.0%'), undefined, SHARES)}${series('人数', '', undefined, SHARES)}${labels('0%')}</c:barChart>`,
    ['42.0%', '42%'],
  ],
])('a chart shows %s', async (name, chart, texts) => {
  await open(`${name}.pptx`, await makeChart(`<c:plotArea>${chart}</c:plotArea>`))
  await expect.poll(() => readChart(stage.page)).toEqual(expect.arrayContaining(texts))
})

test('long names lean below narrow columns, where their words would break', async () => {
  const names = ['Customer satisfaction', 'Employee engagement', 'Productivity', 'Responsibility']
  const large = '<c:txPr><a:p><a:pPr><a:defRPr sz="2400"/></a:pPr></a:p></c:txPr>'
  const bars = `<c:barChart>${series('', '', [...names, `${names}`], [3, 2, 3, 1, 2])}</c:barChart>`
  await open(
    'long.pptx',
    await makeChart(`<c:plotArea>${bars}<c:catAx>${large}</c:catAx></c:plotArea>`),
  )
  const written = () => stage.page.evaluate(() => window.written.map(({ text }) => text))
  await expect.poll(written).toContain('Productivity')
})

test('values stand beside the bars that they belong to', async () => {
  const bars = ['甲', '乙'].map((name, index) =>
    series(
      name,
      labels('0'),
      undefined,
      [71, 81, 91].map((value) => value + index),
    ),
  )
  await open(
    'lying.pptx',
    await makeChart(
      `<c:plotArea><c:barChart><c:barDir val="bar"/>${bars.join('')}</c:barChart></c:plotArea>`,
    ),
  )
  const besideBars = () =>
    stage.page.evaluate(() =>
      window.written
        .filter(({ text, canvas, box }) => /^[789][12]$/.test(text) && box.left > canvas.width / 2)
        .map(({ text }) => text)
        .sort(),
    )
  await expect.poll(besideBars).toEqual(['71', '72', '81', '82', '91', '92'])
})

test('a ring has white labels on it, but none that is switched off', async () => {
  const off = '<c:dLbl><c:idx val="1"/><c:showVal val="0"/><c:showPercent val="0"/></c:dLbl>'
  const ring = series('占比', labels('0%', off + WHITE), undefined, SHARES)
  await open(
    'ring.pptx',
    await makeChart(`<c:plotArea><c:doughnutChart>${ring}</c:doughnutChart></c:plotArea>`),
  )
  await expect.poll(() => readChart(stage.page)).toEqual(['42%', '25%'])
})

test('a Chinese title keeps its size on several lines', async () => {
  await open(
    'title.pptx',
    await makeDeck(['基于用户体验的校园文创产品设计研究与实践以学院为例'], {
      [SLIDE]: (markup) => markup.replace('1828800', '914400'),
    }),
  )
  await see('基于')
  const shrunk = '.task-space__slides >>> .slide > * [style*="scale(0."]'
  expect(await stage.page.$$(shrunk)).toEqual([])
})

test('letters that stand for signs in a font that few have show as these signs', async () => {
  const font = (tag: string) => `<a:${tag} typeface="Wingdings"/>`
  const deck = await makeDeck(['First'], {
    [SLIDE]: (markup) =>
      markup
        .replace('<a:p>', `<a:p><a:pPr>${font('buFont')}<a:buChar char="Ø"/></a:pPr>`)
        .replace('</a:p>', `<a:r><a:rPr>${font('sym')}</a:rPr><a:t>\uf0fc</a:t></a:r>$&`),
  })
  await open('signs.pptx', deck)
  await see(/➢\s*First\s*✓/)
})

test('a list in a place for any content keeps its bullets, also where a title has one', async () => {
  const place = (kind: string) => `<p:nvPr><p:ph${kind}/></p:nvPr>`
  const title = `<p:sp><p:nvSpPr><p:cNvPr id="2" name=""/><p:cNvSpPr/>${place(' type="title"')}</p:nvSpPr><p:spPr/></p:sp>`
  const deck = await makeDeck(['First'], {
    'ppt/slideLayouts/slideLayout1.xml': add(title),
    [SLIDE]: (markup) =>
      markup
        .replace(/(txBox="1"\/>)<p:nvPr\/>/, `$1${place('')}`)
        .replace('<a:p>', '<a:p><a:pPr><a:buChar char="•"/></a:pPr>'),
  })
  await open('list.pptx', deck)
  await see(/•\s*First/)
})

test.each([
  ['whose slides are all lost shows', () => '', true],
  ['whose slides are all broken shows', () => '<p:sld><a b</p:sld>', true],
  [
    'of an empty slide does without',
    (markup: string) => markup.replace(/<p:sp>.*<\/p:sp>/, ''),
    false,
  ],
])('a deck %s the card that offers other programs', async (name, write, isCard) => {
  await open(`${name}.pptx`, await makeDeck(['First'], { [SLIDE]: write }))
  if (isCard) await see(new RegExp(`${name}.*无法在应用内显示`))
  else await stage.page.waitForSelector('.task-space__slides >>> .slide')
})

test('slides show in the order that the deck gives them', async () => {
  const deck = await makeDeck(['First made', 'Deleted', 'Last made'], {
    'ppt/presentation.xml': (markup) => {
      const [first, , last] = markup.match(/<p:sldId [^>]*>/g)!
      return markup.replace(/(<p:sldIdLst>).*(<\/p:sldIdLst>)/, `$1${last}${first}$2`)
    },
  })
  await open('moved.pptx', deck)
  await see(/Last made\s+First made/)
  expect(await readPreview(stage.page)).not.toContain('Deleted')
})

test('a shape near the edge of its group stands and is as large as the group lets it', async () => {
  const place = (own: string, inner: string) =>
    `<a:xfrm><a:off x="914400" y="914400"/>${own}<a:chOff x="10800" y="360"/>${inner}</a:xfrm>`
  const group = place('<a:ext cx="6096000" cy="914400"/>', '<a:chExt cx="9144000" cy="1828800"/>')
  const deck = await makeDeck(['In a group'], {
    [SLIDE]: (markup) =>
      markup
        .replace('<a:off x="914400" y="914400"/>', '<a:off x="10800" y="360"/>')
        .replace('<p:sp>', `<p:grpSp><p:nvGrpSpPr/><p:grpSpPr>${group}</p:grpSpPr><p:sp>`)
        .replace('</p:sp>', '</p:sp></p:grpSp>'),
  })
  await open('group.pptx', deck)
  await see('In a group')
  const [start, end] = await stage.page.evaluate(() => {
    const { shadowRoot } = document.querySelector('.task-space__slides')!
    const slide = shadowRoot!.querySelector('.slide')!.getBoundingClientRect()
    const { left, right } = shadowRoot!.querySelector('path')!.getBoundingClientRect()
    return [left, right].map((edge) => (edge - slide.left) / slide.width)
  })
  expect(start).toBeCloseTo(0.075)
  expect(end).toBeCloseTo(0.575)
})
