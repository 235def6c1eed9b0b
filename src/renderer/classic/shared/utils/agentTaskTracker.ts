import { createAgentTaskTracker } from '../../earlierChat/agentTaskTracker'

Object.assign(window, { AgentTaskTracker: createAgentTaskTracker() })
