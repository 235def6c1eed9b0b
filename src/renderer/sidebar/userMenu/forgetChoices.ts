import { useHomeComposerStore } from '../../composer/useHomeComposerStore'
import { useToolbarStore } from '../../models/useToolbarStore'
import { forgetSandboxSkills } from '../../skills/delivery/forgetSandboxSkills'

/** Models, skill and expert were chosen for this account and its sandbox. */
export function forgetChoices(): void {
  useToolbarStore().resetModelCache()
  forgetSandboxSkills()
  const composer = useHomeComposerStore()
  composer.clearActiveExpert()
  composer.clearPendingExpert()
}
