/*
 * Brings the local skills in line with the backend's list of presets. synchronise fetches the
 * list, stores its slugs for the user, plans against the local state and installs what the plan
 * names, in batches. After an install round the window is told, and presets that have dropped off
 * the list are handed to removeFormerPresets. A failed request ends the run before the stored
 * slugs are touched.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { isValidSkillSlugName } from '../../../../shared/skills'
import { getCurrentUserId } from '../../auth/signedIn'
import { sendToWindow } from '../../ipc/push'
import { hostLog } from '../../log/hostLog'
import { getSkillServiceConfig } from '../config'
import { withSkillInstallLock } from '../install/installBySlug'
import { readPackageList, requestPackages } from '../install/resolvePackage'
import type { PackageItem } from '../install/resolvePackage'
import { removeFormerPresets } from './formerPresets'
import { installPreset } from './installPreset'
import { readLocalSkillState } from './localState'
import { planSceneSkillInstall } from './planPresets'
import type { LocalSkillState, SceneSkillPlanItem } from './planPresets'
import { loadInitInstallSlugs, setInitInstallSlugs } from './presetSlugs'

const CORVALE_SCENE = 'Corvale'
/** Installs at the same time. */
const CONCURRENCY = 5

type Preset = PackageItem & { skill_slug: string; package_url: string }

const isWhole = (item: PackageItem): item is Preset => Boolean(item.skill_slug && item.package_url)

/**
 * Undefined stands for no usable answer, an empty array for a list in which no entry has both slug
 * and address.
 */
async function fetchPresets(token: string): Promise<Preset[] | undefined> {
  const label = 'cloud_agent_scene_skills'
  const { status, data } = await requestPackages(
    'scene/skills',
    label,
    { scene: CORVALE_SCENE },
    token,
  )
  if (status < 200 || status > 299) {
    hostLog.warn(`[Skills] 场景预装技能：接口请求失败 HTTP ${status}，跳过`)
    return undefined
  }
  const list = readPackageList(data)
  if (!list) hostLog.warn(`[Skills] 场景预装技能：接口返回异常 code=${data?.code ?? 'N/A'}，跳过`)
  return list?.filter(isWhole)
}

/**
 * A slug of bad form is not looked up locally; it reaches the planner without a state.
 */
async function plan(presets: Preset[]): Promise<SceneSkillPlanItem[]> {
  const states = new Map<string, LocalSkillState>()
  for (const { skill_slug: slug } of presets)
    if (isValidSkillSlugName(slug)) states.set(slug, await readLocalSkillState(slug))
  return planSceneSkillInstall(presets, states)
}

/**
 * For the log: an upgrade from 1.0 to 1.1 gives draw(1.0→1.1), a new skill draw(new).
 */
const describe = ({ skill_slug: slug, reason, oldVersion, version }: SceneSkillPlanItem) =>
  reason === 'new' ? `${slug}(new)` : `${slug}(${oldVersion || 'none'}→${version})`

async function installAll(items: SceneSkillPlanItem[]): Promise<void> {
  hostLog.info(
    `[Skills] 需要补装/升级 ${items.length} 个预置技能: ${items.map(describe).join(', ')}`,
  )
  let installed = 0
  // 12 items make batches of 5, 5 and 2. A batch waits for its slowest install before the next one
  // starts.
  for (let start = 0; start < items.length; start += CONCURRENCY) {
    const batch = items.slice(start, start + CONCURRENCY)
    const results = await Promise.all(
      batch.map((item) => withSkillInstallLock(item.skill_slug, () => installPreset(item))),
    )
    installed += results.filter(({ success }) => success).length
    // Lets other events of the process have their turn between batches.
    await nextTurn()
  }
  hostLog.info(`[Skills] 场景预装技能补装/升级完成，共 ${installed} 个`)
}

async function synchronise(token: string): Promise<void> {
  // Taken before the request, so the slugs are stored for the user who was signed in at the start.
  const userId = getCurrentUserId()
  const presets = await fetchPresets(token)
  if (!presets) return
  const slugs = new Set(presets.map(({ skill_slug: slug }) => slug))
  // Must be read before the new slugs are stored, or there would be no telling which ones have
  // gone.
  const former = loadInitInstallSlugs(userId)
  setInitInstallSlugs(slugs, userId)
  const planned = await plan(presets)
  if (planned.length === 0) return hostLog.info('[Skills] 场景预装技能无需补装')
  await installAll(planned)
  sendToWindow(getSkillServiceConfig().getMainWindow(), 'skill:defaults-installed', undefined)
  await removeFormerPresets([...former].filter((slug) => !slugs.has(slug)))
}

/** Brings the skills that every user gets. Never rejects. */
export async function installDefaultSkills(token: string): Promise<void> {
  try {
    await synchronise(token)
  } catch (error) {
    hostLog.error('[Skills] 预置技能安装异常:', (error as Error).message)
  }
}
