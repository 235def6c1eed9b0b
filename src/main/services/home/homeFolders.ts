import path from 'node:path'
import { getShell } from '../../../shell'

const home = (...parts: string[]) => path.join(getShell().paths.home, ...parts)

/** Folders of the agent and of the user's tasks. */
export const homeFolders = {
  /** The agent home. */
  appData: () => home('.corvale'),
  /** Where the user finds the tasks. */
  userFolder: () => home('Corvale'),
  tasks: () => home('Corvale', 'tasks'),
  legacyTasks: () => home('.corvale', 'tasks'),
  skills: () => home('.corvale', 'skills'),
  skillPreview: () => home('.corvale', 'tmp', 'qf-skill-preview'),
  settingsTemplate: () => home('.corvale', 'settings.template.json'),
  /** Where agents write their plans. */
  plans: () => home('.spindrel', 'plans'),
  promptAttachments: () => path.join(getShell().paths.userData, 'prompt-attachments'),
}
