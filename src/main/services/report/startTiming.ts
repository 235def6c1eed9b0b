/*
 * Binds the shared start timing to reportBusiness as its reporting function.
 */
import { createStartTiming } from '../../../shared/reporting'
import { reportBusiness } from './reportBusiness'

export const startTiming = createStartTiming(reportBusiness)
