import { Notice } from './Notice'
import type { ToastRecord } from './notify'

export function Toast({ toast, onClose }: { toast?: ToastRecord | null; onClose(): void }) {
  if (!toast) return null
  return (
    <Notice type={toast.type ?? 'success'} className="toast toast-v653" onClose={onClose}>
      {toast.message}
    </Notice>
  )
}
