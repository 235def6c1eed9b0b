import { useUserStore } from '../../account/useUserStore'

const STORAGE_KEY = 'corvale:scene-skill-sync-at'
const THROTTLE_MS = 5 * 60_000

/** Has the host look for new presets, at most once in five minutes. */
export function requestSceneSkillSync(): void {
  const { token } = useUserStore()
  const last = Number(sessionStorage.getItem(STORAGE_KEY)) || 0
  if (!token || Date.now() - last < THROTTLE_MS) return
  sessionStorage.setItem(STORAGE_KEY, String(Date.now()))
  window.api
    .installDefaultSkills(token)
    .catch((error: unknown) => console.warn('[sceneSkillSync] 场景预装技能同步失败:', error))
}
