import { useEffect, useState } from 'react'
import type { LabelPreview, LabelRequest } from '../../common/printing/labels'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'

/** The pages as they will be printed. The latest question wins, once nobody types any more. */
export function usePreview(request: LabelRequest | undefined) {
  const [answer, setAnswer] = useState<{ to: LabelRequest; preview?: LabelPreview; failure?: string }>()

  useEffect(() => {
    if (!request) return
    let wanted = true
    const timer = setTimeout(
      () =>
        rendererApi.invoke('labels:preview', request).then(
          preview => wanted && setAnswer({ to: request, preview }),
          failure => wanted && setAnswer({ to: request, failure: errorMessage(failure) }),
        ),
      350,
    )
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [request])

  return {
    /** What was shown last stays until the next one is there. */
    preview: answer?.preview,
    failure: answer?.failure ?? '',
    /** It shows something else than what is chosen now. */
    waits: !!request && answer?.to !== request,
  }
}
