import { createTaskStore } from '../../tasks/taskStore'

Object.assign(window, { TaskStore: createTaskStore() })
