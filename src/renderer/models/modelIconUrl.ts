/*
 * Turns a model's id and optional label into the address of a picture. The name comes from
 * getModelIconName, and a fixed table maps that name to an imported SVG.
 */
import anthropic from '@lobehub/icons-static-svg/icons/claude-color.svg'
import deepseek from '@lobehub/icons-static-svg/icons/deepseek-color.svg'
import fireworks from '@lobehub/icons-static-svg/icons/fireworks-color.svg'
import gemini from '@lobehub/icons-static-svg/icons/gemini-color.svg'
import groq from '@lobehub/icons-static-svg/icons/groq.svg'
import kimi from '@lobehub/icons-static-svg/icons/kimi-color.svg'
import minimax from '@lobehub/icons-static-svg/icons/minimax-color.svg'
import mistral from '@lobehub/icons-static-svg/icons/mistral-color.svg'
import openai from '@lobehub/icons-static-svg/icons/openai.svg'
import perplexity from '@lobehub/icons-static-svg/icons/perplexity-color.svg'
import together from '@lobehub/icons-static-svg/icons/together-color.svg'
import glm from '@lobehub/icons-static-svg/icons/zhipu-color.svg'
import auto from './icons/auto.svg'
import balanced from './icons/balanced.svg'
import deep from './icons/deep.svg'
import neutral from './icons/default.svg'
import fast from './icons/fast.svg'
import primary from './icons/primary.svg'
import torvel from './icons/torvel.svg'
import { getModelIconName } from './modelIconName'
import type { ModelIconName } from './modelIconName'

/**
 * The Record type demands an entry for each ModelIconName, so a brand added to BRANDS without a
 * picture here fails the type check.
 */
const URLS: Record<ModelIconName, string> = {
  anthropic,
  deepseek,
  fireworks,
  gemini,
  groq,
  kimi,
  minimax,
  mistral,
  openai,
  perplexity,
  together,
  glm,
  torvel,
  auto,
  fast,
  balanced,
  primary,
  deep,
  default: neutral,
}

/**
 * For 'o3-mini' without a label the alias 'o3-' gives 'openai', and so the picture imported under
 * that name.
 */
export const getModelIconUrl = (id: string, label?: string) => URLS[getModelIconName(id, label)]
