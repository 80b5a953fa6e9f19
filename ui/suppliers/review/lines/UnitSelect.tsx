type Unit = { code: string; label: string }

/** Units by their codes, with the one that stands there: suppliers write "CX12", which no list has. */
export const UnitSelect = ({
  options,
  value,
  onChange,
}: {
  options: readonly Unit[]
  value: string
  onChange(unit: string): void
}) => (
  <select className="input" value={value} onChange={event => onChange(event.target.value)}>
    {!options.some(({ code }) => code === value) && <option value={value}>{value}</option>}
    {options.map(({ code, label }) => (
      <option key={code} value={code}>
        {code} — {label}
      </option>
    ))}
  </select>
)
