import type { StoreMediaKind } from '../../../../main/storefront/types'
import { rendererApi } from '../../../shell/client'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'

/**
 * Lets somebody choose a file and sends it to the store, one at a time. `use` is given its address; only what it says
 * of it is told.
 */
export function useMediaUpload() {
  const { busy, run } = useRun()
  const upload = (name: string, kind: StoreMediaKind, use: (url: string) => string) =>
    run(name, async () => {
      const { url } = await rendererApi.invoke('storefront:choose-upload-media', { kind })
      if (url) notify(use(url))
    })
  return {
    /** What is being sent, by the name that it was given; empty for nothing. */
    busy,
    upload,
  }
}
