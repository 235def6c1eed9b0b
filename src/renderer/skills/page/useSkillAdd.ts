/*
 * Runs the click on a market skill from start to end. The install on this machine and the one in
 * the sandbox go side by side, their outcomes are merged into one toast, and then the skill is
 * handed to the composer and the home page opens. installingSlug is both the lock against a second
 * click and what the page can show as busy.
 */
import { onBeforeUnmount, ref } from 'vue'
import { useRouter } from 'vue-router'
import { reportBusiness } from '../../reporting/bizTracker'
import type { SkillReference } from '../../handOver/types'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import { buildSkillInstallPlan } from '../delivery/buildSkillInstallPlan'
import { provisionLocal } from '../delivery/provisionLocal'
import { runSandboxInstall } from './runSandboxInstall'

interface InstalledSkills {
  isInstalled(slug: string): boolean
  refresh(): Promise<void>
}

/** One click brings a skill of the market to this machine, into the sandbox and into the composer. */
export function useSkillAdd({ isInstalled, refresh }: InstalledSkills) {
  const router = useRouter()
  const composer = useHomeComposerStore()
  /** One at a time. */
  const installingSlug = ref('')
  let isLeft = false
  onBeforeUnmount(() => (isLeft = true))

  async function goHomeWithSkill({ slug, name }: SkillReference): Promise<void> {
    composer.setPendingSkill({ slug, name })
    await router.push({ name: 'home' })
  }

  async function install({ slug, name }: SkillReference): Promise<void> {
    // Read before the install starts, to tell below whether the skill was new here.
    const wasInstalled = isInstalled(slug)
    const [local, sandbox] = await Promise.all([
      provisionLocal({ slug, name }, { force: true }),
      runSandboxInstall({ slug, name }),
    ])
    const { type, message } = buildSkillInstallPlan(name, local, sandbox)
    if (message) showToast(message, type)
    else if (local.skipped && !wasInstalled)
      showToast(t('skills.adding.nothingDone', { name }), 'warning')
  }

  async function add(skill: SkillReference): Promise<void> {
    // A click during another install is dropped, not queued.
    if (installingSlug.value) return
    reportBusiness({ name: 'skill_card_add', skill_slug: skill.slug, skill_name: skill.name })
    installingSlug.value = skill.slug
    try {
      await install(skill)
    } catch (error) {
      console.warn('[skillsPage] 添加技能异常', error)
      showToast(t('chat.toast.skillInstallFailed', { name: skill.name }), 'warning')
    } finally {
      installingSlug.value = ''
    }
    // Whoever went elsewhere meanwhile isn't called back.
    if (isLeft) return
    // Not awaited, so the way home doesn't wait for the list. A failed install gets here as well,
    // since its error was caught above.
    void refresh()
    await goHomeWithSkill(skill)
  }

  return { installingSlug, add, goHomeWithSkill }
}
