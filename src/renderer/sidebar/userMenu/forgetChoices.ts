import { useHomeComposerStore } from '../../composer/useHomeComposerStore'
import { useToolbarStore } from '../../models/useToolbarStore'

/** Models, skill and expert were chosen for this account and its sandbox. */
export function forgetChoices(): void {
  useToolbarStore().resetModelCache()
  const composer = useHomeComposerStore()
  composer.clearAllSkillState()
  composer.clearActiveExpert()
  composer.clearPendingExpert()
}
