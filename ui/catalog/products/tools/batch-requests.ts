/**
 * The id under which an entry of stock is sent. The same entry sent again, after a failure or a lost answer, has the same
 * id and is counted once; another entry has another.
 */
export function batchRequests() {
  let known: { signature: string; id: string } | undefined
  const idOf = (request: object): string => {
    const signature = JSON.stringify(request)
    if (known?.signature !== signature) known = { signature, id: crypto.randomUUID() }
    return known.id
  }
  return Object.assign(idOf, {
    /** It was received: the next entry is another one, even with the same figures. */
    done() {
      known = undefined
    },
    isDone: () => !known,
  })
}
