/*
 * Looks up what tells AI cards apart: a card's source leads to its icon, label and badge, and each
 * entry among its sources leads to a picture. Both lookups answer for unknown input too.
 */
import type { CardSource } from '../../../canvasData/chat/types'
import critique from './pictures/critique.svg?url'
import critiqueBadge from './pictures/critiqueBadge.svg?url'
import note from './pictures/note.svg?url'
import question from './pictures/question.svg?url'
import questionBadge from './pictures/questionBadge.svg?url'

interface CardKind {
  icon?: string
  label?: string
  badge: string
}

const KINDS: Record<CardSource, CardKind> = {
  critique: { icon: critique, label: 'canvas.node.badgeCritique', badge: critiqueBadge },
  question: { icon: question, label: 'canvas.node.badgeInsight', badge: questionBadge },
}

/**
 * Without a known source there is the question badge alone, with neither icon nor label.
 */
export const cardKind = (source?: CardSource): CardKind =>
  (source && KINDS[source]) || { badge: questionBadge }

/** Stand among a card's sources for what has no picture. */
const SOURCE_ICONS = new Map([
  ['__note__', note],
  ['__question__', question],
  ['__critique__', critique],
])

/**
 * Anything but the three markers comes back unchanged.
 */
export const sourcePicture = (source: string): string => SOURCE_ICONS.get(source) ?? source
