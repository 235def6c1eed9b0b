export * from './searchConfig'
export * from './searchProvider'
