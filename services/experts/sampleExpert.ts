/** A text in Chinese and in English. */
export type InBoth = readonly [chinese: string, english: string]

/** An invented expert: what the backend lists, and what the package makes of an agent. */
export interface SampleExpert {
  code: string
  /** Of the package. */
  slug: string
  uses: number
  name: InBoth
  title: InBoth
  about: InBoth
  questions: InBoth[]
  /** How the expert thinks and speaks; agents answer in the user's language all the same. */
  persona: string
  /** Instructions by the name of the skill; the first line says when to use it. */
  skills: Record<string, string>
}
