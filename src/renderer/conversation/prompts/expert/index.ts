export * from './cloudExpert'
export type * from './expertRecord'
export * from './localExpert'
