import type { RelationType } from '../../../common/relation'

/** How the counter says what one part is to another. */
export const relationNames: Record<RelationType, string> = {
  complement: 'Vai junto',
  equivalent: 'Equivalente',
  similar: 'Similar',
  substitute: 'Substituto',
  kit_component: 'Componente do kit',
  component_of: 'Compõe outro kit',
}
