/**
 * Made once, when somebody first needs it. What is made while a module is read makes everybody wait for the window: the
 * language's own tables alone take ten milliseconds.
 */
export function onFirstUse<Made extends object>(make: () => Made): () => Made {
  let made: Made | undefined
  return () => {
    made ??= make()
    return made
  }
}
