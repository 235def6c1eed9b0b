import { setSceneSkillStore } from '../services/sandbox/coords/sceneSkills'
import { setSkillServiceConfig } from '../services/skills/config'
import type { SkillServiceConfig } from '../services/skills/config'
import { getInitInstallSlugs } from '../services/skills/presets/presetSlugs'
import { readSkillMetaRaw } from '../services/skills/store/skillMeta'
import { isSkillRemoved } from '../services/skills/store/tombstones'

/** Cloud sandboxes learn from the store which presets the user has removed. */
export function setUpSkills(config: SkillServiceConfig): void {
  setSkillServiceConfig(config)
  setSceneSkillStore({
    presetSlugs: () => [...getInitInstallSlugs()],
    hasTombstone: isSkillRemoved,
    readMeta: readSkillMetaRaw,
  })
}
