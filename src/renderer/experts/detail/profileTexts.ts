import type { ExpertInfo } from '../catalogue/expert'

/** The full profile in the page's language, as far as it is written in it. */
export function profileTexts(expert: ExpertInfo, isEnglish: boolean) {
  const { name, title, titleEn, subtitle, subtitleEn = '', bio, bioEn = '', projects } = expert
  return {
    heading: (isEnglish && titleEn) || title || name,
    subtitle: isEnglish ? subtitleEn || subtitle : subtitle || subtitleEn,
    bio: isEnglish ? bioEn || bio : bio || bioEn,
    works: projects
      .filter(({ cover }) => cover)
      .map((work) => ({
        cover: work.cover,
        title: (isEnglish && work.titleEn) || work.title,
        text: (isEnglish && work.subtitleEn) || work.subtitle,
      })),
  }
}
