import type { UpdateManifest } from '../records'

type Published = Pick<UpdateManifest, 'version' | 'sha256' | 'fileSize' | 'installerUrl'>

/** The package that was refused for good, and why. */
let refused = { key: '', reason: '' }

const keyOf = ({ version, sha256, fileSize, installerUrl }: Published): string =>
  JSON.stringify([version, sha256, fileSize, installerUrl])

export function noteRefusedInstaller(manifest: Published, reason: string): void {
  refused = { key: keyOf(manifest), reason }
}

/**
 * Why this very package was refused before; empty when it was not. What runs by itself leaves such a package alone until
 * something else is published; a person may try again.
 */
export const refusedInstaller = (manifest: Published): string => (refused.key === keyOf(manifest) ? refused.reason : '')
