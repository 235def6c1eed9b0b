import { decoded } from '../../../../shared/decoded'
import { toSlug } from '../../markdown/parsing/slugify'
import { panel } from '../panel'
import { findById, idOf } from './ownIds'
import { resolveBeside } from './resolveBeside'
import { scrollContainerTo } from './scrollContainerTo'

const HEADINGS = 'h1, h2, h3, h4, h5, h6'

const isAlike = (text: string, slug: string) =>
  text !== '' && (text.includes(slug) || slug.includes(text))

/** What an anchor in a text means, also when it is spelled less than exactly. */
function findAnchorTarget(root: Element, anchor: string): Element | null | undefined {
  const id = decoded(anchor)
  if (!id) return undefined
  const exact = findById(root, id) ?? findById(root, anchor)
  const slug = toSlug(id)
  if (exact || !slug) return exact
  const headings = [...root.querySelectorAll(HEADINGS)]
  return (
    headings.find((heading) => toSlug(idOf(heading)) === slug) ??
    headings.find((heading) => isAlike(toSlug(heading.textContent ?? ''), slug))
  )
}

function scrollTo(target: Element): void {
  const body = target.closest('.task-space__preview-body')
  if (!body) return target.scrollIntoView()
  const distance = target.getBoundingClientRect().top - body.getBoundingClientRect().top
  scrollContainerTo(body, body.scrollTop + distance)
}

/** Links within the text scroll the preview, those to other files open them. */
export function enhancePreviewLinks(root: HTMLElement, filePath: string): void {
  root.addEventListener('click', (event) => {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null
    const address = link?.getAttribute('href') ?? ''
    const file = resolveBeside(filePath, address)
    if (!file && !address.startsWith('#')) return
    event.preventDefault()
    const state = panel().findState(root)
    if (file && state) return panel().openNamed(state, file)
    const target = findAnchorTarget(root, address.slice(1))
    if (target) scrollTo(target)
  })
}
