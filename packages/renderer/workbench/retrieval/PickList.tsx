import type { LucideIcon } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { dataOf } from '../../requests/index.ts';
import { ItemName, PageState, Section } from '../../ui/index.ts';

/** What stands in such a list; its name tells it from the others unless it has an id. */
interface Item {
  id?: string;
  name: string;
}

interface Props {
  /** What the list holds, as in "Vector buckets". */
  title: string;
  icon: LucideIcon;
  reading: ComponentProps<typeof SettingReading<readonly Item[]>>['reading'];
  /** What the sign-in needs for it. */
  permission: string;
  /** What is said of an empty list. */
  none: ReactNode;
  chosen: string | undefined;
  onChoose: (id: string) => void;
  /** What adds to the list. */
  actions?: ReactNode;
  /** What can be done with the one that is chosen. */
  children?: ReactNode;
}

/** A list of which one is looked into. */
export function PickList({
  title,
  icon: Icon,
  reading,
  permission,
  none,
  chosen,
  onChoose,
  actions,
  children,
}: Props) {
  const what = title.toLowerCase();
  return (
    <Section title={title} count={dataOf<readonly Item[]>(reading)?.length} actions={actions}>
      <SettingReading reading={reading} what={what} permission={permission} loadingText={`Loading ${what}`}>
        {(items) =>
          items.length === 0 ? (
            <PageState variant="empty" icon={<Icon />} title={none} />
          ) : (
            <ul
              aria-label={title}
              className="max-h-64 overflow-y-auto rounded-lg border border-line bg-surface p-1"
            >
              {items.map((item) => (
                <li key={idOf(item)}>
                  <button
                    type="button"
                    aria-current={idOf(item) === chosen || undefined}
                    onClick={() => onChoose(idOf(item))}
                    className="flex h-compact w-full items-center gap-2 rounded-md px-2 text-left hover:bg-hover aria-[current]:bg-selected"
                  >
                    <Icon aria-hidden className="size-4 shrink-0 text-muted" />
                    <span className="min-w-0">
                      <ItemName name={item.name} />
                    </span>
                  </button>
                </li>
              ))}
            </ul>
          )
        }
      </SettingReading>
      {chosen !== undefined && children}
    </Section>
  );
}

const idOf = ({ id, name }: Item) => id ?? name;

/** The one of a reading that was chosen last if it is still there, or else the first. */
export function pickOf(reading: Props['reading'], chosen: string | undefined): string | undefined {
  const ids = (dataOf<readonly Item[]>(reading) ?? []).map(idOf);
  return ids.find((id) => id === chosen) ?? ids[0];
}

/** Puts a list and the one of what was chosen in it side by side where there is room. */
export const pickLists = 'grid gap-4 @2xl:auto-cols-fr @2xl:grid-flow-col';
