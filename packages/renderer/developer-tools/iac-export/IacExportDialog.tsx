/*
 * Reads a bucket's settings once and turns them into a text for each export format, shown in tabs
 * with a copy button. The dialog handles waiting and failure; the inner component is mounted only
 * when there is a result, and so can pick its first tab and generate the texts without checking
 * for one. Settings that couldn't be read and those the provider lacks travel with the result and
 * are told apart above the tabs.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Blocks } from 'lucide-react';
import { Suspense, useMemo, useState } from 'react';
import { useUnsupportedTest } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import {
  Button,
  CopyButton,
  Dialog,
  DialogDescription,
  DialogTitle,
  InlineNotice,
  LazyCodeEditor,
  PageState,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  ToolDialogBody,
  ToolDialogContent,
  ToolDialogHeader,
  ToolDialogPanel,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { iacExportFormats } from './exportFormats.ts';
import { unreadSettingsWarning } from './preface.ts';
import { type ReadConfig, readBucketConfig } from './readBucketConfig.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'tab'>;

/** Shows how a bucket is set up as code that makes another one like it. Each opening reads it anew. */
export function IacExportDialog({ isOpen, onOpenChange, bucketName, tab }: Props) {
  const isUnsupported = useUnsupportedTest();
  // Made once per mount and kept through re-renders. A new id on each render would change the key
  // below and start another reading every time.
  const [opening] = useState(() => crypto.randomUUID());
  // The infinite `staleTime` keeps the reading from being renewed for its age while someone looks
  // at the code. With `gcTime` 0 it is dropped once nothing uses it, which suits a key that won't
  // come again.
  const reading = useRead({
    key: ['iacExport', bucketName, opening],
    // `readBucketConfig` returns `config` and `unsupported` without a success flag, so one is
    // added to give the result the form of a successful answer.
    request: async () => ({
      success: true as const,
      ...(await readBucketConfig({ bucketName, isUnsupported })),
    }),
    reason: 'Failed to fetch bucket configuration',
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <ToolDialogContent className="max-w-4xl">
        <ToolDialogHeader>
          <DialogTitle>
            <Blocks aria-hidden />
            Export as Infrastructure as Code
          </DialogTitle>
          <DialogDescription>
            Export <span className="font-medium">{visibleName(bucketName)}</span> configuration as IaC
            templates
          </DialogDescription>
        </ToolDialogHeader>
        <ToolDialogBody>
          {reading.isPending && <PageState variant="loading" title="Fetching bucket configuration…" />}
          {reading.isLoadingError && (
            <PageState
              variant="error"
              title="Unable to export bucket configuration"
              description={reading.error.message}
              action={
                <Button variant="outline" size="sm" onClick={() => onOpenChange(false)}>
                  Close
                </Button>
              }
            />
          )}
          {!reading.isPending && !reading.isLoadingError && <ExportedTexts found={reading.data} tab={tab} />}
        </ToolDialogBody>
      </ToolDialogContent>
    </Dialog>
  );
}

function ExportedTexts({
  found: { config, unsupported },
  tab,
}: {
  found: ReadConfig;
  tab: string | undefined;
}) {
  // `tab` counts only at the first render; after that the choice belongs to the user. A missing or
  // unknown id falls back to the first format, which requires that the list is never empty.
  const [chosen, choose] = useState(
    () => (iacExportFormats.find(({ id }) => id === tab) ?? iacExportFormats[0]!).id,
  );
  // All formats are generated together, so changing tabs needs no further work. They are generated
  // again only when `config` is another object, not when a tab is chosen.
  const texts = useMemo(
    () => iacExportFormats.map((format) => ({ ...format, text: format.generate(config) })),
    [config],
  );
  // The notice has a title of its own, so the leading "WARNING: " is cut off; the same words later
  // in the text would stay. An empty text shows no notice.
  const warning = unreadSettingsWarning(config.unreadSettings).replace(/^WARNING: /, '');
  // Unread settings get an alert, because the bucket may have them and the code would lack them.
  // Unsupported ones get a muted line: with event notifications and replication it says "them",
  // with just one of these "it".
  return (
    <div className="flex flex-col gap-3">
      {warning && (
        <InlineNotice variant="warning" role="alert" title="Some settings couldn't be read with this profile">
          {warning}
        </InlineNotice>
      )}
      {unsupported.length > 0 && (
        <p className="text-muted">
          This storage provider doesn't support {unsupported.join(', ')}, so the export leaves{' '}
          {unsupported.length === 1 ? 'it' : 'them'} out.
        </p>
      )}
      <Tabs value={chosen} onValueChange={choose}>
        <TabsList className="w-full">
          {texts.map(({ id, label }) => (
            <TabsTrigger key={id} value={id}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        {texts.map(({ id, label, language, text }) => (
          <TabsContent key={id} value={id}>
            <ToolDialogPanel className="relative [&_.cm-content]:pr-12!">
              <Suspense fallback={<PageState variant="loading" title="Loading the editor…" />}>
                <LazyCodeEditor
                  aria-label={`${label} template`}
                  value={text}
                  language={language}
                  readOnly
                  isForCode
                  maxHeight="55vh"
                />
              </Suspense>
              <div className="absolute top-2 right-4 rounded-sm bg-surface">
                <CopyButton
                  label={`Copy ${id} template`}
                  text={text}
                  message="Code copied to clipboard"
                  failure="Could not copy code to clipboard"
                />
              </div>
            </ToolDialogPanel>
          </TabsContent>
        ))}
      </Tabs>
    </div>
  );
}
