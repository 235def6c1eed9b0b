import { createBackgroundSessionManager } from '../../earlierChat/backgroundSessionManager'

Object.assign(window, { BackgroundSessionManager: createBackgroundSessionManager() })
