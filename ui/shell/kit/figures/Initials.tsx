/** Stands for a person or a company that has no picture. */
export function Initials({ of: name }: { of: string }) {
  return (
    <span className="initials" aria-hidden="true">
      {name.trim().slice(0, 2).toLocaleUpperCase('pt-BR')}
    </span>
  )
}
