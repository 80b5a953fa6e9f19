import { notify } from '../kit/notices/notify'
import { useShell } from './shell'

/** Begins a change where it can be saved. At a till that the Host supplies it says so before anybody fills in a form. */
export function useAtHost(refusal: string): (begin: () => void) => void {
  const { managedTerminal } = useShell('managedTerminal')
  return begin => (managedTerminal ? notify(refusal, 'warning') : begin())
}
