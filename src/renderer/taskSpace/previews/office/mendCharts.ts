import { t } from '../../../i18n'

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

/** Writes charts in the way that their renderer understands. */
export function mendCharts(charts: Map<string, string>): void {
  for (const [name, markup] of charts) {
    const chart = new DOMParser().parseFromString(markup, 'application/xml')
    for (const mend of [joinLevels, writeTitle, enlargeTexts]) mend(chart)
    charts.set(name, new XMLSerializer().serializeToString(chart))
  }
}
