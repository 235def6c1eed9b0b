import { afterAll, beforeAll } from 'vitest'
import { createWorkplace, launchProgram } from './launchProgram'
import type { LaunchOptions, Program, Workplace } from './launchProgram'
import { signIn } from './signIn'

export interface ProgramInUse {
  workplace: Workplace
  /** A test that restarts the program puts the new one here. */
  program: Program
}

interface UseOptions extends LaunchOptions {
  signedIn?: boolean
}

/** Runs one program for all tests of a file, signed in unless they see to that themselves. */
export function useProgram({ signedIn = true, ...options }: UseOptions = {}): ProgramInUse {
  const inUse = {} as ProgramInUse
  beforeAll(async () => {
    inUse.workplace = await createWorkplace()
    inUse.program = await launchProgram(inUse.workplace, options)
    if (signedIn) await signIn(inUse.program.page, inUse.workplace)
  })
  afterAll(async () => {
    await inUse.program?.kill()
    await inUse.workplace?.dispose()
  })
  return inUse
}
