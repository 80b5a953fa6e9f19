const months = 'janeiro fevereiro marco abril maio junho julho agosto setembro outubro novembro dezembro'.split(' ')
const month = String.raw`(${months.join('|')})(?: d[eo] (\d{4}))?\b`
const dayOfMonth = new RegExp(String.raw`\b(\d{1,2})[ºo]? de ${month}`, 'g')
const wholeMonth = new RegExp(String.raw`\b(?:de|em) ${month}`, 'g')
/** "1 a", where the month stands only at the other day. */
const firstOfTwo = /(?<![\d/])(\d{1,2})[ºo]?(?= (?:ao?|ate|e)(?: o)?(?: dia)? \d{1,2}(\/\d{1,2}(?:\/\d{2,4})?)\b)/g
const dayAlone = /\bdia (\d{1,2})(?![\w/])/g

/** Days that were written in words, as dates: "1 a 15 de outubro" is "1/10 a 15/10", and "em maio" all of the last May. */
export function datesInFigures(words: string, today: string): string {
  const [thisYear, thisMonth] = today.split('-').map(Number) as [number, number]
  return words
    .replace(dayOfMonth, (_, day, name, year) =>
      [day, months.indexOf(name) + 1, year].filter(part => part !== undefined).join('/'),
    )
    .replace(wholeMonth, (_, name, written) => {
      const number = months.indexOf(name) + 1
      const year = Number(written ?? (number > thisMonth ? thisYear - 1 : thisYear))
      const days = new Date(Date.UTC(year, number, 0)).getUTCDate()
      return `de 1/${number}/${year} a ${days}/${number}/${year}`
    })
    .replace(firstOfTwo, '$1$2')
    .replace(dayAlone, `dia $1/${thisMonth}`)
}
