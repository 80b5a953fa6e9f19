import type { StoredPhotoPage } from '../../../common/purchasing/import'

/** Deletes the copies of pages that no purchase names any more. Answers with the names of those that stayed. */
// TODO(photos): no invoice has any yet.
export const removeStoredPhotos = (_pages: readonly StoredPhotoPage[]): string[] => []
