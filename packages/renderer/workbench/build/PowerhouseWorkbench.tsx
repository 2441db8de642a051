/*
 * Shows one Build tab at a time, or a notice in place of them all when the connection is to a
 * compatible server. The tab comes from the section asked for at mounting, from the one kept last,
 * or from the interface mode; later it changes by click or by window event, both through `show`.
 * The chosen tab's component gets the workspace's remaining props, and the panels in it find the
 * request through context.
 */
import { Hammer } from 'lucide-react';
import { Suspense, useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { buildTabs } from '../../buildTabs.ts';
import { NeedsAws, useConnectionKey, useProviderCapabilities } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../ui/index.ts';
import {
  type BuildSection,
  type BuildTabProps,
  buildSections,
  interfaceModeStore,
  isWorkspaceVisible,
  subscribeWindowEvent,
  type WorkspaceProps,
} from '../../window/index.ts';
import { AskedPanelContext } from '../askedPanel.ts';

/** The Build workspace: what can be made of the data in buckets. */
export function PowerhouseWorkbench(props: WorkspaceProps) {
  const { isCompatible } = useProviderCapabilities();
  const { connection } = useConnectionKey();
  // The key mounts the workbench anew for another connection, so neither the shown tab nor a table
  // bucket's ARN is carried over from the one before.
  if (!isCompatible) return <Workbench key={connection} {...props} />;
  return (
    <NeedsAws
      feature="Build"
      description="Its tools use services of AWS, which cannot reach the server that you are connected to."
      icon={<Hammer />}
      className="h-full"
    />
  );
}

/**
 * `hasOwn` rather than `in`, as a text such as "toString" would otherwise pass for a section.
 */
const isSection = (section: string | undefined): section is BuildSection =>
  section !== undefined && Object.hasOwn(buildSections, section);

function Workbench({ section, request, ...subject }: WorkspaceProps) {
  const mode = useStore(interfaceModeStore);
  const isVisible = (id: BuildSection) => isWorkspaceVisible(mode, 'build', id);
  const sections = Object.keys(buildSections) as BuildSection[];
  const [last, keep] = useKeptEdits<BuildSection>('build tab');
  const first = sections.find(isVisible);
  // A valid section wins, then the kept tab, then the first visible one. With "publish" asked for
  // and "pipelines" kept, Publish opens; with an unknown section, Pipelines does. The last
  // fallback serves a mode that hides every section.
  const [shown, setShown] = useState(isSection(section) ? section : (last ?? first ?? 'lakehouse'));
  const [tableBucket, setTableBucket] = useState<BuildTabProps['tableBucket']>();

  const show = (next: string) => {
    // Event texts can be anything, and an unknown one leaves the current tab as it is. The lookup
    // of the tab's component relies on that.
    if (!isSection(next)) return;
    setShown(next);
    keep(next);
  };
  const open = useEffectEvent((asked: string | { section: string; tableBucketArn: string }) => {
    show(typeof asked === 'string' ? asked : asked.section);
    // A plain section name leaves the table bucket of an earlier request in place.
    if (typeof asked === 'object') setTableBucket({ arn: asked.tableBucketArn });
  });
  // Subscribes once per mounting; as an effect event, `open` still sees the latest render. The
  // returned function unsubscribes on unmounting.
  useEffect(() => subscribeWindowEvent('mirelo:open-powerhouse', open), []);

  // The assertion holds only while `buildTabs` has an entry for each key of `buildSections`, so a
  // new section needs both.
  const Tab = buildTabs.find((tab) => tab.section === shown)!.component;
  return (
    <Tabs
      value={shown}
      onValueChange={show}
      data-testid="build-workspace"
      className="@container mx-auto flex min-h-full max-w-304 flex-col px-8 py-7"
    >
      <h1 className="font-semibold text-xl">Build</h1>
      <p className="mt-0.5 text-muted">Make tables, answers and pipelines of what is in your buckets.</p>
      <TabsList aria-label="Build" className="mt-4">
        {sections
          .filter((id) => isVisible(id) || id === shown)
          .map((id) => (
            <TabsTrigger key={id} value={id}>
              {buildSections[id]}
            </TabsTrigger>
          ))}
      </TabsList>
      <TabsContent value={shown} className="mt-5 flex flex-1 flex-col gap-4">
        <AskedPanelContext value={request}>
          <Suspense>
            <Tab tableBucket={tableBucket} {...subject} />
          </Suspense>
        </AskedPanelContext>
      </TabsContent>
    </Tabs>
  );
}
