import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { clearSkillInstallCache } from './skillInstallCache'

/** The sandbox is another one, or has lost its skills: none is chosen, and none is known to be there. */
export function forgetSandboxSkills(): void {
  useHomeComposerStore().clearAllSkillState()
  clearSkillInstallCache()
}
