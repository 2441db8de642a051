import type { ComponentProps, ReactNode, Ref } from 'react';
import { Section } from '../../ui/index.ts';
import { NoSetting } from './NoSetting.tsx';

interface Props extends Pick<ComponentProps<typeof Section>, 'title' | 'actions'> {
  /** How many there are. */
  count: number;
  /** What it says without any. */
  nothing: string;
  icon: ComponentProps<typeof NoSetting>['icon'];
  /** Stands above them. */
  notice?: ReactNode;
  /** For one more, while that is open. */
  form?: ReactNode;
  /** For what can take the focus when a card is gone. */
  ref?: Ref<HTMLDivElement>;
  /** A list of `SettingCard`s. */
  children: ReactNode;
}

/** What a bucket has several of, such as rules, under their heading, with the form for one more below them. */
export function SettingList({ count, nothing, icon, notice, form, ref, children, ...heading }: Props) {
  return (
    <Section count={count} {...heading}>
      <div ref={ref} tabIndex={-1} className="grid gap-3 pt-1 outline-none">
        {notice}
        {count > 0 && children}
        {!count && !form && <NoSetting icon={icon}>{nothing}</NoSetting>}
        {form}
      </div>
    </Section>
  );
}
