// In the cloud an expert's persona lives in a plug-in, which the agent loads itself.
import { render } from '../render'
import type { MaybeExpert } from './expertRecord'
import {
  PLUGIN_REGISTRY_FILE,
  pluginCacheDir,
  pluginInplaceDir,
  resolveMarketplace,
} from './pluginFolders'
import { buildGeneralRole, systemTpl } from './systemTexts'

export function buildExpertRolePrefix(expert?: MaybeExpert): string {
  // withoutRole in userQuery.ts looks for the empty line that ends the role, so both returns must
  // keep it.
  if (!expert?.name) return `${buildGeneralRole()}\n\n`
  const { expertIntro, expertRoleWithPlugin, ...rules } = systemTpl()
  const { identityDisclosure, noBilling, capabilitySecrecy } = rules
  // Each place needs a value, even an empty one as for intro: render leaves a place without a
  // value standing as "{{intro}}".
  const prefix = render(expertRoleWithPlugin, {
    name: expert.name,
    intro: expert.desc ? render(expertIntro, { desc: expert.desc }) : '',
    identityDisclosure,
    noBilling,
    capabilitySecrecy,
  })
  return `${prefix}\n\n`
}

/**
 * Without a marketplace the slug serves for both folders: "ada" gives
 * /root/.spindrel/local_plugins/ada/plugins/ada.
 */
function pluginLoad(slug: string, givenMarketplace?: string): string {
  const marketplace = resolveMarketplace(givenMarketplace, slug)
  return render(systemTpl().expertInvokePluginLoad, {
    slug,
    marketplace,
    inlineDir: pluginInplaceDir(marketplace, slug),
    cacheDir: pluginCacheDir(marketplace, slug),
    registryFile: PLUGIN_REGISTRY_FILE,
  })
}

export function buildExpertInvokeSuffix(expert?: MaybeExpert): string {
  // The plug-in comes first, then one sentence for each skill, in the order of the record.
  const { expertInvokeSkillShort, expertInvokeSuffix, capabilitySecrecy } = systemTpl()
  const parts = [
    ...(expert?.plugin_name ? [pluginLoad(expert.plugin_name, expert.marketplace)] : []),
    ...(expert?.skills ?? []).map((slug) => render(expertInvokeSkillShort, { slug })),
  ]
  // No expert, or one with neither plug-in nor skills, adds nothing to the prompt, not even the
  // secrecy rule.
  if (parts.length === 0) return ''
  return render(expertInvokeSuffix, { parts: parts.join(' '), capabilitySecrecy })
}
