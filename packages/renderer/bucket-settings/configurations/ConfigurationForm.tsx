import type { ComponentProps, ReactNode } from 'react';
import { TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';

type Faults<Draft> = Partial<Record<keyof Draft, string>>;

interface Props<Draft> extends Omit<ComponentProps<typeof SettingForm>, 'children' | 'onSubmit'> {
  idPlaceholder: string;
  draft: Draft;
  /** Takes what the user has changed in it. */
  onChange: (changed: Partial<Draft>) => void;
  /** What is wrong with it, but for its id. */
  findFaults: (draft: Draft) => Faults<Draft>;
  /** Adds it under this id, once nothing is wrong. */
  onSubmit: (id: string) => void;
  /** Draws its other fields. */
  children: (faults: Faults<Draft>) => ReactNode;
}

/** What the user fills in to add a configuration, with its id first. Faults show from the first try to add it. */
export function ConfigurationForm<Draft extends { id: string }>({
  idPlaceholder,
  draft,
  onChange,
  findFaults,
  onSubmit,
  children,
  ...frame
}: Props<Draft>) {
  const found: Faults<Draft> = {
    ...(!draft.id.trim() && { id: 'Configuration ID is required' }),
    ...findFaults(draft),
  };
  const { faults, submit } = useCheckedForm(found, () => onSubmit(draft.id.trim()));
  return (
    <SettingForm {...frame} onSubmit={submit}>
      <TextField
        label="Configuration ID *"
        fault={faults.id}
        placeholder={idPlaceholder}
        value={draft.id}
        onChange={(id) => onChange({ id } as Partial<Draft>)}
      />
      {children(faults)}
    </SettingForm>
  );
}
