import { log } from '../text/hostLog'

export const TAG = '[CourseLessonSync]'

export const say = (line: string) => log(`${TAG} ${line}`)
