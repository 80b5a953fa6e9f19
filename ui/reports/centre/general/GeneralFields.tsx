/*
 * Lets the user choose how the consolidated report is broken down and which groups go into it.
 * Nothing is held locally: a press writes generalMode or generalGroups with setReports, and the
 * component renders again from what useReports returns.
 */
import { useShallow } from 'zustand/react/shallow'
import { Check } from '../../../shell/kit/choices/Check'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { setReports, useReports } from '../../store'
import { generalGroups, generalModes } from './groups'

/** What the consolidated report holds, and by what it is parted: fields of the column where one asks. */
export function GeneralFields() {
  // The selector builds a new object at each call; useShallow compares its two fields, so other
  // changes in the store don't render this again.
  const { mode, chosen } = useReports(
    useShallow(({ generalMode, generalGroups }) => ({ mode: generalMode, chosen: generalGroups })),
  )
  return (
    <>
      <Segmented
        label="Mostrar por"
        choices={generalModes}
        value={mode}
        onChange={generalMode => setReports({ generalMode })}
      />
      <fieldset aria-label="Marque o que quer juntar em um só relatório">
        {generalGroups.map(({ key, label, hint }) => {
          // A group ticked later is appended, so the stored order is that of the clicks; the
          // report only tests membership.
          const on = chosen.includes(key)
          return (
            <Check
              key={key}
              checked={on}
              // Without any there is no report.
              disabled={on && chosen.length === 1}
              onChange={on =>
                setReports({ generalGroups: on ? [...chosen, key] : chosen.filter(group => group !== key) })
              }
            >
              <span className="two">
                {label}
                <small className="quiet">{hint}</small>
              </span>
            </Check>
          )
        })}
      </fieldset>
    </>
  )
}
