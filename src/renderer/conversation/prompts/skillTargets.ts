/*
 * Tells for each runtime where skills are installed, where they wait and how the scanner is
 * called. The values go word for word into a Chinese guide, so some are phrases and not paths.
 */
import { TASK_TYPE_LOCAL } from '../../../shared/taskType'

/** Reviews a skill before it is installed. */
export const SKILL_SECURITY_SCANNER_SLUG = 'skelder-skill-scanner'

export interface SkillInstallTarget {
  skillsDir: string
  /** Where a skill waits for its review. */
  quarantineDir: string
  /**
   * Written in the syntax of the runtime's own skill tool.
   */
  scannerCall: string
  /**
   * The guide leaves out its line when this is missing.
   */
  installNote?: string
}

const LOCAL_TARGET: SkillInstallTarget = {
  skillsDir: '当前工作目录下的 installed-skills',
  quarantineDir: '系统临时目录下的 skill-quarantine/',
  scannerCall: `skill(name="${SKILL_SECURITY_SCANNER_SLUG}")`,
  installNote:
    '安装位置必须是当前工作目录下的 installed-skills/：客户端会在本轮结束后自动把技能加入用户的技能库。不要写入 ~/.corvale/skills，也不要使用 ./skills 等链接路径，否则会触发不必要的权限询问。',
}

const CLOUD_TARGET: SkillInstallTarget = {
  skillsDir: '~/.spindrel/skills',
  quarantineDir: '/tmp/skill-quarantine/',
  scannerCall: `Skill(skill="${SKILL_SECURITY_SCANNER_SLUG}", args="审查 <候选技能目录> 下的技能")`,
}

/**
 * Any task type other than local gets the cloud's folders.
 */
export const skillInstallTarget = (taskType: string): SkillInstallTarget =>
  taskType === TASK_TYPE_LOCAL ? LOCAL_TARGET : CLOUD_TARGET
