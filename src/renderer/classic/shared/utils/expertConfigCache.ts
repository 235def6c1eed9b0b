import { createExpertConfigCache } from '../../experts/expertConfigCache'

Object.assign(window, { ExpertConfigCache: createExpertConfigCache() })
