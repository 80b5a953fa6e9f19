import type { Makings, ofTheHour, Readings } from '../../program/readings'

type Known = { readings: Readings; makings: Makings; ofTheHour: typeof ofTheHour }

/** What can be read and made beside the till. The program fills it, in each of its threads. */
export const known = {} as Known
