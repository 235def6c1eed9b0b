import { createContextCompressor } from '../../earlierChat/contextCompressor'

Object.assign(window, { ContextCompressor: createContextCompressor() })
