import { getAuthEnterpriseId } from '../authReaders'
import { getCloudAgentConversation } from '../backend/conversationApi'
import type { SandboxConversation } from '../backend/types'
import type { OneShotOptions } from './types'

/** Where a prompt is answered: in a sandbox that the caller names, or in one of its own. */
export async function requestConversation(
  options: OneShotOptions,
  token: string,
  forceNew: boolean,
): Promise<SandboxConversation> {
  const { mode, sandboxId, scene, skills, plugins } = options
  return getCloudAgentConversation({
    sandbox_id: mode === 'reuse-sandbox' ? sandboxId : '',
    scene: options.conversationScene || scene,
    system_prompt: options.systemPrompt,
    token,
    enterprise_id: await getAuthEnterpriseId(),
    ...(skills && { skills }),
    ...(plugins && { plugins }),
    ...(forceNew && { force_new_session: true }),
  })
}
