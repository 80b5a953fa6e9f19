/** What is to become of many customers; what was left alone changes nothing. */
export type BulkEdit = { status: '' | '1' | '0'; tag: string; limit: number | null }

export const noEdit: BulkEdit = { status: '', tag: '', limit: null }

type BulkChanges = { active?: number; tags?: string; credit_limit?: number }

export function changesOf({ status, tag, limit }: BulkEdit): BulkChanges {
  return {
    ...(status && { active: Number(status) }),
    ...(tag.trim() && { tags: tag.trim() }),
    // A limit of 0 is one, too.
    ...(limit !== null && { credit_limit: limit }),
  }
}

/** What the corner is about to do, in words; empty when that is nothing. */
export function editText({ active, tags, credit_limit }: BulkChanges, count: number): string {
  const them = count === 1 ? 'o cliente' : `os ${count} clientes`
  const applied = [tags && 'a tag', credit_limit !== undefined && 'o limite'].filter(Boolean).join(' e ')
  if (active === undefined) return applied && `aplica ${applied} a${them}`
  return `${active ? 'ativa' : 'desativa'} ${them}${applied && `, aplica ${applied}`}`
}
