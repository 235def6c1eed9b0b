// `npm run bench`: how quick the program is on this machine, beside what it should be.
import { endWith, runTestProgram } from './lib/runTestProgram.mjs'

endWith(runTestProgram('bench/main.ts'))
