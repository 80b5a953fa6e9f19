import type { UpdateManifest } from '../records'
import { type PermanentFailure, permanent } from './secure-fetch'

/** What was published is itself wrong. A full disk or a file that is not there yet says nothing of the kind. */
export const wrongPackage = (message: string): PermanentFailure & { wrongPackage: true } =>
  Object.assign(permanent(message), { wrongPackage: true as const })

export const isWrongPackage = (error: unknown): boolean => error instanceof Error && 'wrongPackage' in error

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
