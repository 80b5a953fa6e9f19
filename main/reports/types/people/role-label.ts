import { roleLabels } from '../../../../common/people/roles'

/** Older records may spell a role out already. */
export const roleLabel = (role: string): string => (roleLabels as Record<string, string | undefined>)[role] ?? role
