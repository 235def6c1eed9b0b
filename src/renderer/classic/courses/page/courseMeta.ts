import { messageOf } from '../../../../shared/messageOf'
import { host } from '../../bridge/host'
import { taskFiles } from '../files/taskFiles'
import { say } from '../say'

export interface CourseMeta {
  pageCount?: number
  brief?: string
}

const OUTLINE_FILE = 'stage1-outlines.json'
const RUNS_FOLDER = '.runs'

const isCount = (value: unknown) => Number.isInteger(value) && Number(value) > 0

export function extractMetaFromParsed(parsed: any): CourseMeta {
  const { outlines, course_meta: meta } = parsed
  const counts = [Array.isArray(outlines) ? outlines.length : 0, meta?.total_scenes]
  const brief = typeof meta?.brief === 'string' ? meta.brief.trim() : ''
  return { pageCount: counts.find(isCount), brief: brief || undefined }
}

const ESCAPED: Record<string, string> = { n: '\n', t: '\t' }
const unescape = (body: string) =>
  body.replace(/\\(["\\nt])/g, (_, sign: string) => ESCAPED[sign] ?? sign)

/** For an outline that is no valid JSON, as after a quote within a text. */
export function parseLooselyFromBadJson(text: string): CourseMeta {
  const scenes = text.match(/"id"\s*:\s*"scene_\d+"/g)?.length
  const total = Number(/"total_scenes"\s*:\s*(\d+)/.exec(text)?.[1])
  const brief = unescape(/"brief"\s*:\s*"((?:[^"\\]|\\.)*)"/.exec(text)?.[1] ?? '').trim()
  return { pageCount: [scenes, total].find(isCount), brief: brief || undefined }
}

function readMeta(text: string): CourseMeta {
  try {
    return extractMetaFromParsed(JSON.parse(text))
  } catch (error) {
    say(`${OUTLINE_FILE} 非法 JSON，启用正则兜底: ${messageOf(error)}`)
    return parseLooselyFromBadJson(text)
  }
}

/** What the latest run of the course pipeline noted of its course. */
export async function readLatestCourseMeta(sessionId: string): Promise<CourseMeta> {
  const { listTaskFiles, readTaskFile } = host()
  if (!listTaskFiles || !readTaskFile) return {}
  try {
    const runs = taskFiles(await listTaskFiles(sessionId)).filter(
      ({ name, folders }) => name === OUTLINE_FILE && folders[0] === RUNS_FOLDER,
    )
    if (runs.length === 0) {
      say(`未找到 ${OUTLINE_FILE}，跳过 meta 注入`)
      return {}
    }
    const latest = runs.reduce((one, other) => (other.mtime > one.mtime ? other : one))
    say(`读取最新 ${OUTLINE_FILE}: path=${latest.path}, mtime=${latest.mtime}`)
    const { type, content } = await readTaskFile(sessionId, latest.path)
    return type === 'text' && content ? readMeta(content) : {}
  } catch (error) {
    say(`readLatestCourseMeta 异常: ${messageOf(error)}`)
    return {}
  }
}
