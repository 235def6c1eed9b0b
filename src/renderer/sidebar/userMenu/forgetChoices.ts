import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { useToolbarStore } from '../../models/useToolbarStore'
import { forgetSkillPackageUrls } from '../../skills/cloud/packageUrls'
import { forgetSandboxSkills } from '../../skills/delivery/forgetSandboxSkills'

/** Models, skill and expert were chosen for this account and its sandbox. */
export function forgetChoices(): void {
  useToolbarStore().resetModelCache()
  forgetSandboxSkills()
  forgetSkillPackageUrls()
  const composer = useHomeComposerStore()
  composer.clearActiveExpert()
  composer.clearPendingExpert()
}
