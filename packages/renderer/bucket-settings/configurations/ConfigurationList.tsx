import type { ComponentProps, ReactNode } from 'react';
import { AddButton } from '../setting/AddButton.tsx';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingList } from '../setting/SettingList.tsx';
import type { useConfigurationChanges } from './useConfigurationChanges.ts';

interface Props<Configuration>
  extends Pick<ComponentProps<typeof SettingList>, 'title' | 'icon' | 'nothing' | 'form'> {
  addLabel: string;
  configurations: readonly Configuration[];
  changes: Pick<ReturnType<typeof useConfigurationChanges>, 'list' | 'isFormOpen' | 'openForm'>;
  /** Draws a configuration as a card. */
  children: (configuration: Configuration, index: number) => ReactNode;
}

/** What a bucket has several of, each under an id, with a form to add one. */
export function ConfigurationList<Configuration>({
  addLabel,
  configurations,
  changes: { list, isFormOpen, openForm },
  form,
  children,
  ...heading
}: Props<Configuration>) {
  const addButton = (
    <AddButton isOpen={isFormOpen} onClick={() => openForm(!isFormOpen)}>
      {addLabel}
    </AddButton>
  );
  return (
    <SettingChanges>
      <SettingList
        // It gets the focus when the card that had it was deleted.
        ref={list}
        count={configurations.length}
        actions={addButton}
        form={isFormOpen && form}
        {...heading}
      >
        <ul className="grid gap-2">{configurations.map(children)}</ul>
      </SettingList>
    </SettingChanges>
  );
}
