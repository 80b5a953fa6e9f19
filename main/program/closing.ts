import { closeNativePrintWorker } from '../printing/windows/native'
import { endReadings } from '../reports/reading/beside'

/** What each subsystem stops when the program ends: controllers, devices, helper programs. */
export const programClosings = [
  { name: 'Impressora', stop: closeNativePrintWorker },
  { name: 'Leitura de relatórios', stop: endReadings },
]
