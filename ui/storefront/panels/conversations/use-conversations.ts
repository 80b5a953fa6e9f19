import { useEffect, useRef } from 'react'
import { notify } from '../../../shell/kit/notices/notify'
import { usePolling } from '../../../shell/layout/use-polling'
import { useRequest } from '../../../shell/request'
import { contactsIn } from './conversations'

/** What customers asked and wrote, read again while somebody looks. Who is new is told. */
export function useConversations(onNew: () => void) {
  const read = useRequest('commerce433:request', { path: 'inquiries' })
  // The first question is on its way already.
  usePolling(() => !read.busy && read.reload(), 30_000)

  const latest = useRef(onNew)
  latest.current = onNew
  const known = useRef<Set<string>>(undefined)
  useEffect(() => {
    if (!read.data) return
    const contacts = contactsIn(read.data)
    const before = known.current
    known.current = contacts
    if (!before || [...contacts].every(contact => before.has(contact))) return
    notify('📨 Novo contato no catálogo.', 'info')
    latest.current()
  }, [read.data])
  return read
}
