import { dismissToast, useToast } from './notify'
import { Toast } from './Toast'

/** Where `notify` speaks: over the head of the screen, where it covers no work. Drawn once by the layout. */
export function Toasts() {
  return (
    <div className="toasts">
      <Toast toast={useToast()} onClose={dismissToast} />
    </div>
  )
}
