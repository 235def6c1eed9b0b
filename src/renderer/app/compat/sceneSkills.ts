let sceneSkillsSyncedToken = ''

/** Asks once for each token, which is the device's own while nobody is signed in, that the host installs the skills which belong to the scene. */
export function syncSceneSkillsOnReady(): void {
  const token = window.AuthUtils?.getAuthToken() ?? ''
  if (!token || token === sceneSkillsSyncedToken) return
  sceneSkillsSyncedToken = token
  try {
    window.api
      .installDefaultSkills(token)
      .catch((error: unknown) => console.warn('[Main] 场景预装技能同步失败:', error))
  } catch (error) {
    console.warn('[Main] 触发场景预装技能同步异常:', error)
  }
}
