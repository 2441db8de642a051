import type { ReactNode } from 'react';
import { CollapsibleSection } from '../../ui/index.ts';

interface Props {
  title: string;
  /** How the section is set, which shows also while it is folded. */
  value: string;
  /** Whether the section makes something public, which nobody should overlook. */
  isRisky?: boolean;
  children: ReactNode;
}

/** Some settings of a new bucket, folded away: the usual ones are right for most. */
export function SettingSection({ title, value, isRisky = false, children }: Props) {
  return (
    <CollapsibleSection
      title={title}
      badge={
        <span className={`ml-auto text-right font-normal ${isRisky ? 'text-warning' : 'text-muted'}`}>
          {value}
        </span>
      }
      className="px-3 py-2"
    >
      <div ref={keepInSight} className="grid gap-4 py-1 pl-4">
        {children}
      </div>
    </CollapsibleSection>
  );
}

/** What was just unfolded, or comes with a setting, may lie below the dialog's edge. */
function keepInSight(content: HTMLElement | null) {
  if (!content) return undefined;
  const section = content.closest('[data-slot=collapsible-section]');
  const observer = new ResizeObserver(() => section?.scrollIntoView({ block: 'nearest' }));
  observer.observe(content);
  return () => observer.disconnect();
}
