import { closeNativePrintWorker } from '../printing/windows/native'

/** What each subsystem stops when the program ends: controllers, devices, helper programs. */
export const programClosings = [{ name: 'Impressora', stop: closeNativePrintWorker }]
