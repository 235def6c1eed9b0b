import { perfFlag, perfSwitches } from '../../performance/perfFlag'
import { createPerfDebug } from '../../performance/perfDebug'

Object.assign(window, { PerfDebug: createPerfDebug(perfFlag()), __sdxPerf: perfSwitches })
