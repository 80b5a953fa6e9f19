import { useEffect, useState } from 'react'
import {
  NAVIGATION_MODEL_EVENT,
  type NavigationModel,
  navigationModel,
  navigationModelKey,
} from '../menu/navigation-model'

function stored(company: string): NavigationModel {
  try {
    return navigationModel(localStorage.getItem(navigationModelKey(company)))
  } catch {
    return 'reference'
  }
}

/** How the company arranged its navigation, kept current while it is changed here or in another window. */
export function useNavigationModel(company: string): NavigationModel {
  const [known, setKnown] = useState(() => ({ company, model: stored(company) }))
  if (known.company !== company) setKnown({ company, model: stored(company) })

  useEffect(() => {
    const adopt = (model: unknown) => setKnown({ company, model: navigationModel(model) })
    const chosenHere = (event: Event) => {
      const { detail } = event as CustomEvent<{ company?: string; model?: string } | undefined>
      if (detail?.company === company) adopt(detail.model)
    }
    const chosenElsewhere = (event: StorageEvent) => {
      if (event.key === navigationModelKey(company)) adopt(event.newValue)
    }
    window.addEventListener(NAVIGATION_MODEL_EVENT, chosenHere)
    window.addEventListener('storage', chosenElsewhere)
    return () => {
      window.removeEventListener(NAVIGATION_MODEL_EVENT, chosenHere)
      window.removeEventListener('storage', chosenElsewhere)
    }
  }, [company])

  return known.model
}
