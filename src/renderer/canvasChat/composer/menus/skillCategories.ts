/*
 * Maps the category names that the backend sends to an icon, a color and a translated label. The
 * names are keys for an exact lookup, so they must stay as the backend writes them and are not
 * translated themselves.
 */
import { t } from '../../../i18n'

interface CategoryLook {
  icon: string
  color: string
  /** Below `skills.category`. */
  key: string
}

/**
 * Kept apart from the table because it serves twice: as the entry for 其他, and for names that the
 * table lacks.
 */
const OTHER: CategoryLook = { icon: 'extension', color: '#9090A8', key: 'other' }

/** By the backend's names. */
const LOOKS: Record<string, CategoryLook | undefined> = {
  知识库: { icon: 'auto_stories', color: '#3B82F6', key: 'knowledge' },
  科研学术: { icon: 'science', color: '#6366F1', key: 'academic' },
  内容创作: { icon: 'brush', color: '#F43F5E', key: 'creation' },
  日常学习: { icon: 'school', color: '#10B981', key: 'study' },
  创意灵感: { icon: 'emoji_objects', color: '#F59E0B', key: 'idea' },
  数据科学: { icon: 'bar_chart', color: '#06B6D4', key: 'data' },
  信息获取: { icon: 'travel_explore', color: '#14B8A6', key: 'information' },
  任务管理: { icon: 'checklist', color: '#F97316', key: 'task' },
  文档处理: { icon: 'article', color: '#6366F1', key: 'document' },
  安全检查: { icon: 'security', color: '#EF4444', key: 'security' },
  技能管理: { icon: 'settings', color: '#A855F7', key: 'skillMgmt' },
  校内服务: { icon: 'apartment', color: '#A29BFE', key: 'campus' },
  其他: OTHER,
}

/** One that nobody knows looks like "other", under its own name. */
export function lookOfCategory(category: string) {
  // 校内服务 gives the label at skills.category.campus. A name that isn't listed gets the extension
  // icon in grey and is shown as it came.
  const known = LOOKS[category]
  const { icon, color } = known ?? OTHER
  return { icon, color, label: known ? t(`skills.category.${known.key}`) : category }
}
