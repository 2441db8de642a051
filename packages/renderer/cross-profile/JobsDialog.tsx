import type { ReactNode } from 'react';
import { Tabs, TabsContent, TabsList, TabsTrigger, WorkDialog } from '../ui/index.ts';

interface JobsDialogTab<Tab extends string> {
  value: Tab;
  label: ReactNode;
  content: ReactNode;
  /** What goes on in it or was typed there stays while another tab is shown. */
  isKept?: boolean;
}

interface Props<Tab extends string> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  description: string;
  tab: Tab;
  onTabChange: (tab: Tab) => void;
  tabs: readonly JobsDialogTab<Tab>[];
}

/** A tall dialog in whose tabs jobs are begun and followed. */
export function JobsDialog<Tab extends string>({
  open,
  onOpenChange,
  title,
  description,
  tab,
  onTabChange,
  tabs,
}: Props<Tab>) {
  return (
    <WorkDialog open={open} onOpenChange={onOpenChange} title={title} description={description}>
      <Tabs
        value={tab}
        onValueChange={(next) => onTabChange(next as Tab)}
        className="flex min-h-0 flex-1 flex-col"
      >
        <TabsList className="mx-5 mt-4">
          {tabs.map(({ value, label }) => (
            <TabsTrigger key={value} value={value}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        {tabs.map(({ value, content, isKept }) => (
          <TabsContent
            key={value}
            value={value}
            {...(isKept && { forceMount: true })}
            className="flex min-h-0 flex-1 flex-col -outline-offset-2"
          >
            {content}
          </TabsContent>
        ))}
      </Tabs>
    </WorkDialog>
  );
}

/** Stands in a tab's label while something in it goes on. */
export function RunningMark({ label }: { label: string }) {
  return <span role="img" aria-label={label} className="size-1.5 rounded-full bg-accent" />;
}
