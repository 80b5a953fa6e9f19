/** How the shop arranged its navigation; kept for each company on this computer. */
export type NavigationModel = 'reference' | 'counter' | 'showcase'

export const NAVIGATION_MODEL_EVENT = 'quorvo:navigation-model477'

export const navigationModelKey = (company: string): string => `quorvo:navigation-model477:${company}`

export function navigationModel(model: unknown): NavigationModel {
  return model === 'counter' || model === 'showcase' ? model : 'reference'
}

export function saveNavigationModel(company: string, value: unknown): void {
  const model = navigationModel(value)
  try {
    localStorage.setItem(navigationModelKey(company), model)
  } catch {
    // A full or blocked storage only forgets the choice; this page still follows it.
  }
  window.dispatchEvent(new CustomEvent(NAVIGATION_MODEL_EVENT, { detail: { company, model } }))
}
