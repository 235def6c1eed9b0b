import { t } from '../../../../i18n'

/** Categories of several levels, as some programs write them also for one, become lines of one name. */
function joinLevels(chart: XMLDocument): void {
  for (const categories of chart.querySelectorAll('multiLvlStrRef')) {
    const [own, ...outer] = categories.querySelectorAll('lvl')
    const names = new Map(
      Array.from(own?.children ?? [], (name) => [name.getAttribute('idx'), name]),
    )
    for (const name of outer.flatMap((level) => Array.from(level.children)))
      names.get(name.getAttribute('idx'))?.lastElementChild?.append(`\n${name.textContent}`)
    const create = (tag: string) => chart.createElementNS(categories.namespaceURI, tag)
    const single = create('strRef')
    single.appendChild(create('strCache')).append(...names.values())
    categories.replaceWith(single)
  }
}

/** A chart may leave its title to the program that shows it. */
function writeTitle(chart: XMLDocument): void {
  const title = chart.querySelector('chart > title')
  if (!title || title.querySelector('tx')) return
  const [name, ...others] = chart.querySelectorAll('ser > tx')
  const parts = ['tx', 'strRef', 'strCache', 'pt', 'v'].map((tag) =>
    chart.createElementNS(title.namespaceURI, tag),
  )
  parts.reduce((outer, inner) => outer.appendChild(inner)).textContent =
    (others.length === 0 && name?.querySelector('v')?.textContent) || t('taskSpace.chartTitle')
  title.prepend(parts[0]!)
}

/** The renderer takes points for pixels, and texts without a size for small ones. */
function enlargeTexts(chart: XMLDocument): void {
  for (const text of chart.querySelectorAll('chart [sz]'))
    text.setAttribute('sz', String((Number(text.getAttribute('sz')) * 4) / 3))
  chart.querySelector('chartSpace > txPr defRPr:not([sz])')?.setAttribute('sz', '1000')
}

/** The renderer writes no texts around numbers, but takes a "%" among them for one that makes hundredths. */
const withoutPercent = (format: string) =>
  format.replace(/"[^"]*"|\\%/g, (text) => (text.includes('%') ? '' : text))

function simplifyFormats(chart: XMLDocument): void {
  for (const format of chart.querySelectorAll('numFmt[formatCode]'))
    format.setAttribute('formatCode', withoutPercent(format.getAttribute('formatCode')!))
  for (const format of chart.querySelectorAll('formatCode'))
    format.textContent = withoutPercent(format.textContent)
}

/** What labels of values say about their format. A percentage beside a value has its own. */
const VALUE_FORMAT =
  ':scope:has(> showVal[val="1"]):not(:has(> showPercent[val="1"])) > numFmt[sourceLinked="0"]'

/** The renderer writes labels as their cells are written. */
function formatLabels(chart: XMLDocument): void {
  for (const series of chart.querySelectorAll('ser')) {
    const [labels] = [series, series.parentElement].flatMap(
      (one) => one?.querySelector(':scope > dLbls') ?? [],
    )
    const format = labels?.querySelector(VALUE_FORMAT)
    if (!format) continue
    const code = chart.createElementNS(series.namespaceURI, 'formatCode')
    code.textContent = format.getAttribute('formatCode')
    series.querySelector('val numCache')?.prepend(code)
  }
}

/** The renderer puts labels of rings beside them, where white ones are lost, and shows those that single points hide. */
function placeLabels(chart: XMLDocument): void {
  const say = (labels: Element, tag: string, value: string) => {
    const said = chart.createElementNS(labels.namespaceURI, tag)
    said.setAttribute('val', value)
    labels.append(said)
  }
  for (const labels of chart.querySelectorAll('doughnutChart :is(dLbls, dLbl)'))
    if (labels.querySelector('txPr :is([val="FFFFFF" i], [val="bg1"])'))
      say(labels, 'dLblPos', 'ctr')
  for (const label of chart.querySelectorAll('dLbl:has(showVal)'))
    if (!label.querySelector(':is([val="1"], [val="true"]):not(idx)')) say(label, 'delete', '1')
}

/** Writes charts in the way that their renderer understands. */
export function mendCharts(charts: Map<string, string>): void {
  for (const [name, markup] of charts) {
    const chart = new DOMParser().parseFromString(markup, 'application/xml')
    for (const mend of [
      joinLevels,
      writeTitle,
      enlargeTexts,
      simplifyFormats,
      formatLabels,
      placeLabels,
    ])
      mend(chart)
    charts.set(name, new XMLSerializer().serializeToString(chart))
  }
}
