/*
 * Lets a single till choose its own colours, and on the full screen also reach its equipment and
 * the state of its operation. The colours live in useLocalColors, and this component turns their
 * values, error, busy flag and number of changes into an editor, a status line and save buttons.
 * Those pieces are built once and then placed in one of two layouts, the compact one for a foreign
 * panel or the full one with its section switch.
 */
import '../../../assets/styles/settings.css'
import { useState } from 'react'
import { EquipmentScreen } from '../../equipment/EquipmentScreen'
import { AppearanceStudio } from '../../shell/appearance/AppearanceStudio'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { Loading } from '../../shell/kit/lists/Loading'
import { Notice } from '../../shell/kit/notices/Notice'
import type { notify as notifyType } from '../../shell/kit/notices/notify'
import { isAdministrator } from '../../shell/layout/access'
import { useShell } from '../../shell/layout/shell'
import { Remark } from '../form/Remark'
import { useColorPreview } from '../look/use-color-preview'
import { CloudSyncSettingsSection } from '../sync/CloudSyncSettingsSection'
import { LocalOperationStatePanel } from '../sync/LocalOperationStatePanel'
import { BackupSettingsSection } from '../system/backups/BackupSettingsSection'
import { useLocalColors } from './use-local-colors'

/** A computer that takes the place of a broken one is no Host yet when it fetches the company's copy. */
function OwnersCopies() {
  const { operator } = useShell('operator')
  // Yields false for anybody else, which React renders as nothing, so the backup section is not
  // even mounted.
  return isAdministrator(operator) && <BackupSettingsSection />
}

type Props = {
  notify: typeof notifyType
  /** Only the colours, inside somebody else's panel. */
  compact?: boolean
}

/** What whoever sits at this computer may set up, when the company's settings are not theirs. */
export function LocalTerminalSettings484({ notify, compact = false }: Props) {
  // Changes only through the switch in the full layout, so the compact one stays at 'appearance'.
  const [section, setSection] = useState<'appearance' | 'equipment' | 'operation'>('appearance')
  const colors = useLocalColors(notify)
  const { values, error, busy, changes } = colors
  const appearance = section === 'appearance'
  // Leaving the appearance section passes null, which makes the preview put the confirmed palette
  // back.
  useColorPreview(appearance ? values : null, colors.branding)

  // Values and error are independent: a failed save shows the notice above the editor, a failed
  // first load shows the notice with its reload button alone, and the loading sign needs both to
  // be absent.
  const editor = (
    <>
      <Remark>
        A logo, o nome e os dados da empresa continuam definidos pelo Host. As cores abaixo valem apenas para este
        caixa.
      </Remark>
      {error && (
        <div className="tools">
          <Notice type="error">{error}</Notice>
          <Button disabled={busy} onClick={colors.load}>
            Recarregar cores salvas
          </Button>
        </div>
      )}
      {values ? (
        <AppearanceStudio values={values} setValues={colors.change} />
      ) : (
        !error && <Loading title="Carregando cores salvas…" />
      )}
    </>
  )
  // The count of changes decides first: with 0 the colours read as saved even if an error is set;
  // with 2 changes the error tells a failed attempt from one still expected.
  const status = !changes
    ? 'Cores salvas neste caixa'
    : error
      ? 'Alterações não salvas: tente novamente'
      : 'Salvando automaticamente neste caixa…'
  // Stays null until values have arrived, and both layouts then leave out the whole footer.
  const foot = values && (
    <>
      <p role="status">{status}</p>
      <Button disabled={busy} onClick={colors.reset}>
        Usar cores do Host
      </Button>
    </>
  )
  // Shared by the two save buttons, so they are disabled and busy under the same conditions.
  const save = { disabled: changes === 0, busy: busy && 'Salvando…', onClick: colors.save }

  if (compact) {
    return (
      <div className="local-colors">
        {editor}
        {foot && (
          <footer className="tools">
            {foot}
            <Button {...save}>Salvar cores deste caixa</Button>
          </footer>
        )}
      </div>
    )
  }
  const above = (
    <>
      <Head
        level={1}
        above="CONFIGURAÇÕES DESTE CAIXA"
        title="Seu caixa, suas cores"
        below="Personalize a tela e configure os equipamentos deste computador."
      >
        <Tag>Salvo neste computador</Tag>
      </Head>
      <Segmented
        label="Configurações do caixa"
        value={section}
        onChange={setSection}
        choices={[
          { value: 'appearance', label: 'Cores e aparência' },
          { value: 'equipment', label: 'Equipamentos' },
          { value: 'operation', label: 'Estado da operação' },
        ]}
      />
    </>
  )
  // These returns come after all hooks, as React requires, and useLocalColors stays mounted, so
  // switching sections keeps the chosen colours.
  if (section === 'equipment') return <EquipmentScreen>{above}</EquipmentScreen>
  if (section === 'operation')
    return (
      <main className="work">
        {above}
        <LocalOperationStatePanel />
        <CloudSyncSettingsSection />
        <OwnersCopies />
      </main>
    )
  return (
    <main className="split">
      <div className="work">
        {above}
        {editor}
      </div>
      {foot && (
        <footer>
          {foot}
          <NextStep {...save}>Salvar cores deste caixa</NextStep>
        </footer>
      )}
    </main>
  )
}
