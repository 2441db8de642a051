import { type LucideIcon, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, Section } from '../../ui/index.ts';
import { NoSetting } from '../setting/NoSetting.tsx';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import type { useConfigurationChanges } from './useConfigurationChanges.ts';

interface Props<Configuration> {
  title: string;
  addLabel: string;
  icon: LucideIcon;
  /** Shown without any. */
  nothing: string;
  configurations: readonly Configuration[];
  changes: Pick<ReturnType<typeof useConfigurationChanges>, 'list' | 'isFormOpen' | 'openForm'>;
  /** Adds one. */
  form: ReactNode;
  /** Draws a configuration as a card. */
  children: (configuration: Configuration, index: number) => ReactNode;
}

/** What a bucket has several of, each under an id, with a form to add one. */
export function ConfigurationList<Configuration>({
  title,
  addLabel,
  icon,
  nothing,
  configurations,
  changes: { list, isFormOpen, openForm },
  form,
  children,
}: Props<Configuration>) {
  const addButton = (
    <Button variant="outline" size="sm" aria-expanded={isFormOpen} onClick={() => openForm(!isFormOpen)}>
      <Plus aria-hidden />
      {addLabel}
    </Button>
  );
  return (
    <SettingChanges>
      <Section title={title} count={configurations.length} actions={addButton}>
        {/* It gets the focus when the card that had it was deleted. */}
        <div ref={list} tabIndex={-1} className="grid gap-3 outline-none">
          {configurations.length > 0 && <ul className="grid gap-2">{configurations.map(children)}</ul>}
          {!configurations.length && !isFormOpen && <NoSetting icon={icon}>{nothing}</NoSetting>}
          {isFormOpen && form}
        </div>
      </Section>
    </SettingChanges>
  );
}
