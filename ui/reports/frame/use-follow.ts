import { useNavigate } from 'react-router'
import { notify } from '../../shell/kit/notices/notify'
import { closeReport } from './open-report'

/** Leaves the report for a record or a screen that it names. */
export function useFollow() {
  const navigate = useNavigate()
  return (route: string, message?: string): void => {
    if (!closeReport()) return
    navigate(route)
    if (message) notify(message, 'info')
  }
}
