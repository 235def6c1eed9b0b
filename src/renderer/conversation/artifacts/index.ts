export * from './collectArtifacts'
export * from './lineStats'
export * from './mergeArtifacts'
export * from './toolCallContents'
