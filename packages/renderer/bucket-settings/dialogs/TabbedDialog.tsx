import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { LucideIcon } from 'lucide-react';
import { type ComponentType, type CSSProperties, type ReactNode, useState } from 'react';
import {
  type CapabilityName,
  CapabilityTabTrigger,
  ProviderCapabilityGate,
} from '../../connections/index.ts';
import { mergeClassNames, Tabs, TabsContent, TabsList, WorkDialog } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { keepFocusInSight } from './keepFocusInSight.ts';
import { FooterPlace } from './TabFooter.tsx';

/** What each section is given. */
export interface SettingTabProps extends Pick<ToolDialogProps, 'bucketName' | 'openTool'> {
  /** Closes the dialog. */
  onClose: () => void;
  /** Leads to another tab of the dialog, by its value. */
  showTab: (tab: string) => void;
}

/** One part of a bucket's settings. */
export interface SettingTab {
  value: string;
  label: string;
  icon: LucideIcon;
  /** What a compatible server needs for it. */
  capability?: CapabilityName;
  Section: ComponentType<SettingTabProps>;
}

interface Props extends Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'openTool' | 'tab'> {
  icon: LucideIcon;
  /** Stands before the bucket's name, as in "Bucket Settings —". */
  title: string;
  description: string;
  tabs: readonly [SettingTab, ...SettingTab[]];
  /** Names the strip of tabs. */
  tabsLabel?: string;
  /**
   * Asks before another tab shows, where that would lose something, and answers whether to go on. With it, the arrow keys only lead
   * to a tab, and Enter shows it.
   */
  mayLeaveTab?: () => Promise<boolean>;
  /** Stands above the tabs, whichever is shown. */
  children?: ReactNode;
}

/** A dialog with settings of a bucket. Only the section that is shown exists, and reads what it shows. */
export function TabbedDialog({
  isOpen,
  onOpenChange,
  bucketName,
  openTool,
  icon: Icon,
  title,
  description,
  tabs,
  tabsLabel = 'Bucket setting sections',
  tab,
  mayLeaveTab,
  children,
}: Props) {
  const [shown, setShown] = useState((tabs.find(({ value }) => value === tab) ?? tabs[0]).value);
  const showTab = async (next: string) => {
    if (!mayLeaveTab || (await mayLeaveTab())) setShown(next);
  };
  const [footer, setFooter] = useState<HTMLElement | null>(null);
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="w-[95%] max-w-5xl"
      title={
        <>
          <Icon aria-hidden />
          {title} {visibleName(bucketName)}
        </>
      }
      description={description}
    >
      {children}
      <Tabs
        value={shown}
        onValueChange={showTab}
        activationMode={mayLeaveTab ? 'manual' : 'automatic'}
        className="flex min-h-0 flex-1 flex-col"
      >
        <TabsList
          aria-label={tabsLabel}
          className={mergeClassNames(
            'mx-5 mt-4 w-auto',
            tabs.length > 5 && 'max-lg:grid max-lg:grid-cols-[repeat(var(--half),1fr)]',
          )}
          style={{ '--half': tabs.length / 2 } as CSSProperties}
        >
          {tabs.map(({ value, label, icon, capability }) => (
            <CapabilityTabTrigger key={value} {...{ value, icon, capability }}>
              {label}
            </CapabilityTabTrigger>
          ))}
        </TabsList>
        <FooterPlace value={footer}>
          {tabs.map((each) => (
            <TabsContent
              key={each.value}
              ref={keepFocusInSight}
              value={each.value}
              className="relative mt-0 flex min-h-0 flex-1 flex-col -outline-offset-2 scroll-py-4 overflow-y-auto py-4 pr-3 pl-5 [scrollbar-gutter:stable] *:shrink-0"
            >
              <Panel
                {...{ bucketName, openTool }}
                onClose={() => onOpenChange(false)}
                showTab={showTab}
                {...each}
              />
            </TabsContent>
          ))}
        </FooterPlace>
        <div ref={setFooter} />
      </Tabs>
    </WorkDialog>
  );
}

function Panel({ label, capability, Section, ...props }: SettingTab & SettingTabProps) {
  const section = <Section {...props} />;
  if (!capability) return section;
  return (
    <ProviderCapabilityGate capability={capability} feature={label}>
      {section}
    </ProviderCapabilityGate>
  );
}
