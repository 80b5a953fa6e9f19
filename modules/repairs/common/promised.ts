/** When a device was promised: "01/08/2026 às 15:00" of what a form's field for date and hour holds, else as somebody wrote it. */
export function promisedText(typed: string): string {
  const [, year, month, day, time] = /^(\d{4})-(\d{2})-(\d{2})(?:T(\d{2}:\d{2}))?/.exec(typed) ?? []
  return year ? `${day}/${month}/${year}${time ? ` às ${time}` : ''}` : typed
}
