import { known } from '../reports/reading/known'
import { answerOrders } from '../reports/reading/thread'
import { programReadings } from './readings'

/* The program of a thread in which reports are read while the till sells. */

Object.assign(known, programReadings)
answerOrders()
