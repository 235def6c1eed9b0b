import type { ExpertId } from './skillItem'

interface RawCategory {
  id?: unknown
  name_zh?: string
  name_en?: string
}

/** An expert that a program brings along in `LocalExpertData`. */
export interface RawExpert {
  expert_id: string | number
  display_name_zh?: string
  display_name?: string
  name?: string
  description_zh?: string
  description?: string
  icon?: string
  expert_type?: string
  category_id?: unknown
  categories_detail?: RawCategory[]
}

const FALLBACK_CATEGORIES = ['创意设计', '人工智能', '其它']

const localExperts = (): RawExpert[] =>
  Array.isArray(window.LocalExpertData) ? window.LocalExpertData : []

/** Local experts are numbered from 1, in their order. */
export const findLocalExpert = (id: ExpertId): RawExpert | undefined =>
  localExperts()[Number(id) - 1]

export function positiveNumber(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) && number > 0 ? number : 0
}

const nameOf = (category?: RawCategory) => category?.name_zh || category?.name_en || ''

const categoriesOf = ({ categories_detail: categories }: RawExpert) =>
  Array.isArray(categories) ? categories : []

function iconOf({ expert_id: id, icon = '' }: RawExpert): string {
  const extension = /\.([a-z\d]+)(?=[?#]|$)/i.exec(icon)?.[1]?.toLowerCase() ?? 'png'
  return `app://experts/icons/${id}.${extension}`
}

export const mapLocalExperts = () =>
  localExperts().map((expert, order) => ({
    expert_id: order + 1,
    raw_expert_id: expert.expert_id,
    name: expert.display_name_zh || expert.display_name || expert.name || '未命名专家',
    icon: iconOf(expert),
    expert_school: '',
    title: '',
    expert_type: expert.expert_type || 'agent',
    school_name: '',
    quote: expert.description_zh || expert.description || '',
    is_mark: false,
    skill_names: [],
    fields: categoriesOf(expert)
      .map((category) => ({ field_id: positiveNumber(category.id), field_name: nameOf(category) }))
      .filter(({ field_id: id, field_name: name }) => id && name),
    order,
    category_id: positiveNumber(expert.category_id),
    category_name: nameOf(categoriesOf(expert)[0]),
  }))

export interface ExpertCategory {
  id: number
  name: string
  icon: string
  sort_order: number
}

export function getLocalCategories(): ExpertCategory[] {
  const names = new Map<number, string>()
  for (const category of localExperts().flatMap(categoriesOf)) {
    const id = positiveNumber(category.id)
    if (id && !names.has(id)) names.set(id, nameOf(category))
  }
  const known = names.size > 0 ? [...names] : FALLBACK_CATEGORIES.map((name, at) => [at + 1, name])
  return (known as Array<[number, string]>).map(([id, name], index) => ({
    id,
    name,
    icon: '',
    sort_order: index + 1,
  }))
}
