import type { ErrorInfo } from 'react'
import { rendererApi } from '../client'
import { errorMessage } from '../error-message'

/** Tells the main process of a screen that failed to draw. The screen matters more than its report. */
export function reportFailure(
  failure: unknown,
  { componentStack }: ErrorInfo,
  route = location.hash || location.pathname,
): void {
  rendererApi
    .invoke('renderer:report-error', {
      route,
      message: errorMessage(failure, String(failure)),
      stack: (failure as { stack?: string } | null)?.stack ?? '',
      componentStack: componentStack ?? '',
    })
    .catch(() => {})
}
