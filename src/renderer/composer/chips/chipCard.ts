import type { InspirationChip } from '../types'
import { element } from './element'

/** The text with what stands between double asterisks in bold. */
const withBold = (text: string) =>
  text.split('**').map((piece, index) => (index % 2 ? element('strong', '', {}, piece) : piece))

export function inspirationCard({ inspire_list: tips }: InspirationChip): HTMLElement {
  const body =
    tips.length > 0
      ? element('ul', '', {}, ...tips.map((tip) => element('li', '', {}, ...withBold(tip))))
      : element('p', '', {}, '暂无灵感启发内容～请进入小程序查看详情')
  return element('div', 'composer-card__tips', {}, element('h4', '', {}, '灵感启发'), body)
}

export const imageCard = (source: string) =>
  element('img', 'composer-card__image', { src: source, alt: '' })
