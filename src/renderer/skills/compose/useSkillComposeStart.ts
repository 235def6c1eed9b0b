/*
 * Offers one starter for each compose preset; all of them hand the preset to the composer store
 * and then go to the home route.
 */
import { useRouter } from 'vue-router'
import type { PendingCompose } from '../../handOver/handOver'
import type { SkillReference } from '../../handOver/types'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import {
  buildCreateSkillCompose,
  buildEditSkillCompose,
  buildFindSkillCompose,
} from './composePresets'

/** Leads to the home page, where a text waits in the composer. */
export function useSkillComposeStart() {
  const router = useRouter()
  const composer = useHomeComposerStore()

  async function start(preset: PendingCompose): Promise<void> {
    // Stored before the navigation, so the text is already waiting when the home page opens.
    composer.setPendingCompose(preset)
    await router.push({ name: 'home' })
  }

  return {
    startFind: () => start(buildFindSkillCompose()),
    startCreate: () => start(buildCreateSkillCompose()),
    startEdit: (skill: SkillReference) => start(buildEditSkillCompose(skill)),
  }
}
