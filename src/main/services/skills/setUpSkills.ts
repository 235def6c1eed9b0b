import { setSceneSkillStore } from '../sandbox/coords/sceneSkills'
import { setSkillServiceConfig } from './config'
import type { SkillServiceConfig } from './config'
import { getInitInstallSlugs } from './presets/presetSlugs'
import { readSkillMetaRaw } from './store/skillMeta'
import { isSkillRemoved } from './store/tombstones'

/** Cloud sandboxes learn from the store which presets the user has removed. */
export function setUpSkills(config: SkillServiceConfig): void {
  setSkillServiceConfig(config)
  setSceneSkillStore({
    presetSlugs: () => [...getInitInstallSlugs()],
    hasTombstone: isSkillRemoved,
    readMeta: readSkillMetaRaw,
  })
}
