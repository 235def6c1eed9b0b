/**
 * Holds a fixed list of skills and the ways to look into it: by exact slug, by category and by
 * keyword. The lookups read one shared array and keep its order, and the set of slugs is derived
 * from it once at load. The rows handed out are the list's own objects, not copies, so callers
 * must treat them as read-only.
 */
export interface SkillCatalogItem {
  /** As the market writes it; also the name of the skill's folder. */
  slug: string
  name: string
  category: string
  description: string
}

/**
 * Both values equal ids in `SKILL_CATEGORIES`, which is how a row gets its colour; one without a
 * match there takes the colour of "all".
 */
const ACADEMY = 'crv-design-academy'
const CONTEST = 'crv-skill-contest'

/** The official skills, known without a network. */
export const SKILL_CATALOG: readonly Readonly<SkillCatalogItem>[] = [
  {
    slug: 'inspiration-pocket',
    name: 'dido',
    category: ACADEMY,
    description: '专家智能体对设计作品进行多维点评，圈出设计巧思，助你沉淀灵感库。',
  },
  {
    slug: 'crv-brew-studio-skill',
    name: 'CRV设计共酿Studio',
    category: CONTEST,
    description:
      '面向设计学生的可视化脚手架：把CRV专家的知识，转化为画布上的可视工具，引导设计协作与创作。',
  },
  {
    slug: 'idea-salon',
    name: 'Idea Salon',
    category: CONTEST,
    description:
      '面向设计工作坊的AI共创Skill，通过结构化任务与专家引导，模拟完整的「设计圆桌工作坊」体验。',
  },
  {
    slug: 'storylens',
    name: 'StoryLens',
    category: CONTEST,
    description:
      '辅助视频前期分镜预演的"分镜画面生成Skill"，帮助创作者快速将文字脚本转化为直观的视觉图像演示。',
  },
  {
    slug: 'think-tankies-facilitator',
    name: 'Think-Tankies Facilitator',
    category: CONTEST,
    description:
      '面向设计团队的AI共创决策工具，通过概念地图诊断问题、专家引导讨论辅助团队科学高效共创workshop。',
  },
  {
    slug: 'fashion-design-consultant',
    name: '灵感衣帽间',
    category: CONTEST,
    description:
      '上传照片即可生成个人形象手册，含风格诊断、色彩方案与场景搭配，让每个人拥有专属形象顾问。',
  },
  {
    slug: 'inspiration-capture',
    name: '个人风格养成器',
    category: CONTEST,
    description:
      '通过灵感收集与审美转译，解决审美说不清、用不上的痛点，帮助设计师养成个人设计风格。',
  },
  {
    slug: 'dianma-chengjin',
    name: '点马成金',
    category: CONTEST,
    description: 'AI能力识别与设计转行规划系统，帮助转行设计师规划作品集结构、补强简历叙事。',
  },
]

export const OFFICIAL_CATALOG_SLUGS: ReadonlySet<string> = new Set(
  SKILL_CATALOG.map(({ slug }) => slug),
)

/**
 * Blanks and case count, and null or undefined match no row.
 */
export const findSkillBySlug = (slug?: string | null): SkillCatalogItem | undefined =>
  SKILL_CATALOG.find((item) => item.slug === slug)

/**
 * A missing or empty category counts as "all"; an unknown one gives an empty list.
 */
export const filterSkillCatalog = (category?: string): SkillCatalogItem[] =>
  SKILL_CATALOG.filter((item) => !category || category === 'all' || item.category === category)

export function searchSkillCatalog(keyword: string): SkillCatalogItem[] {
  // A blank keyword becomes '', which every text includes, so the whole catalogue comes back.
  const wanted = keyword.trim().toLowerCase()
  return SKILL_CATALOG.filter(({ slug, name, description }) =>
    [slug, name, description].some((text) => text.toLowerCase().includes(wanted)),
  )
}

/** Stands for a skill that has no picture. */
export const getSkillIconText = ({ name }: Pick<SkillCatalogItem, 'name'>): string =>
  [...name.trim()][0]?.toUpperCase() ?? '?'
