/* Read before a program that lives through hours in minutes: its clocks and timers all run sixty times as fast. */
const speed = 60
const begun = Date.now()
const { Date: RealDate, setTimeout: wait, setInterval: repeat } = globalThis
const elapsed = performance.now.bind(performance)
const now = () => begun + Math.round((RealDate.now() - begun) * speed)

globalThis.Date = class extends RealDate {
  static now = now
  constructor(...moment) {
    super(...(moment.length ? moment : [now()]))
  }
}
performance.now = () => elapsed() * speed
const quick = ms => (ms >= 1000 ? ms / speed : ms)
// A request on its way takes as long as ever, so whoever gives it up must not hurry.
const givesUp = run => String(run).includes('.abort(')
globalThis.setTimeout = Object.assign((run, ms, ...rest) => wait(run, givesUp(run) ? ms : quick(ms), ...rest), wait)
globalThis.setInterval = (run, ms, ...rest) => repeat(run, quick(ms), ...rest)
