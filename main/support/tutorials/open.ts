import { type Fields, idOf, textOf } from '../../../common/fields'
import { safeHttpUrl } from '../../../common/web-address'
import { brandingSettings } from '../../company/branding'
import { state } from '../../frame/state'

/** In the system's browser: a written guide at the maker's site, a video where it lies. */
export async function openTutorial(item: Fields): Promise<{ ok: true }> {
  const site = `${brandingSettings().siteUrl.replace(/\/$/, '')}/tutoriais.php`
  const address = safeHttpUrl(
    item.video_type === 'article'
      ? `${site}?tutorial=${idOf(item.id)}`
      : textOf(item.videoUrl) || textOf(item.video_url) || site,
  )
  if (!address) throw new Error('Endereço do tutorial inválido.')
  await state.desktop.openAddress(address)
  return { ok: true }
}
