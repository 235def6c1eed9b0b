export type * from './contentBlock'
export * from './notification'
export type * from './prompt'
export type * from './question'
