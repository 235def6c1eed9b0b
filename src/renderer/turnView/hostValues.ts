import type { InjectionKey, Ref } from 'vue'

// What the page that hosts a conversation may know of its experts.

/** Addresses of pictures, by an expert's name. */
export const expertAvatarMap: InjectionKey<Ref<Record<string, string>>> = Symbol('expertAvatarMap')

/** Fields and roles, by an expert's name. */
export const expertTagsMap: InjectionKey<Ref<Record<string, string[]>>> = Symbol('expertTagsMap')

/** How many files the whole conversation made or changed, and how many of them are texts. */
export const artifactSummary: InjectionKey<Ref<{ artifactCount: number; changeCount: number }>> =
  Symbol('artifactSummary')
