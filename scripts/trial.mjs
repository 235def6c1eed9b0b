// `npm run trial -- signins [50]` starts the program on a busy machine and signs in as early as it can;
// `npm run trial -- kills [200]` kills it and its services while they write;
// `npm run trial -- messages [300]` sends messages in tasks and beside canvases while something is reloaded, closed or killed.
// `npm run trial -- canvas [100]` works on a canvas while program and services fail.
// Each takes many minutes.
import { endWith, runTestProgram } from './lib/runTestProgram.mjs'

const TRIALS = {
  signins: ['trials/earlySignIns.ts', 50],
  kills: ['trials/kills.ts', 200],
  messages: ['trials/messages.ts', 300],
  canvas: ['trials/canvas.ts', 100],
}

const [name, count] = process.argv.slice(2)
const trial = TRIALS[name]
if (!trial) throw new Error(`Name a trial: ${Object.keys(TRIALS).join(', ')}`)
endWith(runTestProgram(trial[0], Number(count) || trial[1]))
