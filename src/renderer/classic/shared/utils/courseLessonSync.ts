import { createCourseLessonSync } from '../../courses/createCourseLessonSync'

Object.assign(window, { CourseLessonSync: createCourseLessonSync() })
