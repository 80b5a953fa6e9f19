import { closeHub } from '../../modules/branches/main/hub/hub'
import { storeMoments } from '../frame/settings'
import { closeNativePrintWorker } from '../printing/windows/native'
import { endReadings } from '../reports/reading/beside'
import { stopScaleSerial } from '../scales/serial'
import { stopBackgroundSync } from '../sync/cycle/background'

/** What each subsystem stops when the program ends: controllers, devices, helper programs. */
export const programClosings = [
  { name: 'Sincronização em segundo plano', stop: stopBackgroundSync },
  { name: 'Impressora', stop: closeNativePrintWorker },
  { name: 'Balança', stop: stopScaleSerial },
  { name: 'Leitura de relatórios', stop: endReadings },
  { name: 'Histórico de filiais', stop: closeHub },
  // The last one: what ends before it has something to remember.
  { name: 'Últimos horários', stop: storeMoments },
]
