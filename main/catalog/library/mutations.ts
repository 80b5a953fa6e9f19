const imageLibraryProductMutationQueue = new Map<number, Promise<unknown>>()

/** One change of a product's photos after the other; different products don't wait for each other. */
export function runImageLibraryProductMutation<T>(productId: number, task: () => Promise<T>): Promise<T> {
  const before = imageLibraryProductMutationQueue.get(productId) ?? Promise.resolve()
  const running = before.then(task)
  const ended = running
    .catch(() => {})
    .finally(() => {
      if (imageLibraryProductMutationQueue.get(productId) === ended) imageLibraryProductMutationQueue.delete(productId)
    })
  imageLibraryProductMutationQueue.set(productId, ended)
  return running
}
