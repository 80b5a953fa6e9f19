import { useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import { pos } from '../../pos/state'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'
import { isOwnerOrAdmin, isPosRoute } from '../../shell/layout/access'
import { useShell } from '../../shell/layout/shell'
import { usePageEvent } from '../../shell/page-events'
import { QuickTaskGuideDialog } from '../support/QuickTaskGuideDialog'
import { tourStepsFor } from './tour-steps'

const done = 'completed'
/** Who closed it since the page was opened: whoever logs out and in again on their first day is greeted once. */
const closedHere = new Set<string>()

function readDone(key: string): boolean {
  try {
    return localStorage.getItem(key) === done
  } catch {
    // Where nothing can be kept, it would greet the owner every day.
    return true
  }
}

function keepDone(key: string): void {
  try {
    localStorage.setItem(key, done)
  } catch {}
}

/** Greets whoever runs the shop on their first day with what they may do here, and comes again when they ask for it. */
export function FirstRunTour({ forceStart }: { forceStart: boolean }) {
  const { account, operator, deviceRole, menu, vertical } = useShell(
    'account',
    'operator',
    'deviceRole',
    'menu',
    'vertical',
  )
  const navigate = useNavigate()
  const [open, setOpen] = useState(false)
  const isFor = isOwnerOrAdmin(operator)
  const key = `quorvo:first-run-tour:v1080:${operator.id || operator.username || 'principal'}`
  // A technician who is let in for an hour learns nothing here.
  const greets =
    isFor &&
    !account.maintenance &&
    !closedHere.has(key) &&
    (forceStart || (deviceRole.role !== 'terminal' && !readDone(key)))

  usePageEvent('quorvo:start-tour', () => setOpen(isFor))
  useEffect(() => {
    if (!greets) return
    let timer = setTimeout(greet, forceStart ? 450 : 1200)
    function greet() {
      if (mayInterrupt()) setOpen(true)
      else timer = setTimeout(greet, 1000)
    }
    return () => clearTimeout(timer)
  }, [greets, forceStart])

  if (!open || !isFor) return null
  const close = () => {
    keepDone(key)
    closedHere.add(key)
    setOpen(false)
  }
  return (
    <QuickTaskGuideDialog
      steps={tourStepsFor(menu, vertical.posPath)}
      onClose={close}
      onOpen={({ route }) => {
        close()
        navigate(route)
      }}
    />
  )
}

/** Nobody who is selling, or in the middle of something, is asked to learn. */
function mayInterrupt(): boolean {
  const [path = ''] = location.hash.slice(1).split('?')
  if (isBlockingUiOpen() || isPosRoute(path)) return false
  return !pos().tabs.some(({ draft }) => draft.cart.length) && !pos().draft.cart.length
}
