/** A request that must not keep the till waiting. It goes on by itself; only nobody waits for it any longer. */
export function withClientTimeout<Result>(
  request: Promise<Result>,
  ms = 3500,
  message = 'Tempo esgotado',
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const late = () => reject(Object.assign(new Error(message), { code: 'CLIENT_TIMEOUT' }))
    const timer = setTimeout(late, Math.max(500, ms))
    request.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
