/** The modules of a canvas, with the words by which a sentence is taken for one of them. */
const MODULES: [key: string, zh: string, en: string, words: RegExp][] = [
  [
    'problems',
    '核心问题',
    'Problems',
    /问题|困难|痛点|缺少|太\S|problem|difficult|hard to|too |lack|can't/i,
  ],
  [
    'people',
    '目标用户',
    'People',
    /用户|学生|老师|读者|孩子|老人|user|student|teacher|reader|child|people|visitor/i,
  ],
  [
    'research',
    '调研发现',
    'Research',
    /调研|访谈|问卷|数据|发现|survey|interview|data|research|found|percent|%/i,
  ],
  [
    'scenarios',
    '使用场景',
    'Scenarios',
    /场景|时候|地方|早上|晚上|when |where|while |morning|evening|at home/i,
  ],
  [
    'strategies',
    '设计策略',
    'Strategies',
    /策略|方案|应该|可以|计划|建议|should|could|plan|idea|let's/i,
  ],
  ['background', '项目背景', 'Background', /./],
]

/**
 * Has no entry in MODULES, so no sentence is ever sorted here; moduleTitle reaches its title
 * through the fallback.
 */
export const PICTURES = 'inspirations'

export function moduleTitle(key: string, isEnglish: boolean): string {
  const [, zh, en] = MODULES.find(([known]) => known === key) ?? [key, '灵感素材', 'Inspirations']
  return isEnglish ? en : zh
}

/**
 * The first match wins, so the order of MODULES matters: "Students lack space" fits problems and
 * people, and goes to problems. The last pattern takes whatever is left, but an empty sentence
 * would match nothing and throw.
 */
export const sortSentence = (sentence: string): string =>
  MODULES.find(([, , , words]) => words.test(sentence))![0]
