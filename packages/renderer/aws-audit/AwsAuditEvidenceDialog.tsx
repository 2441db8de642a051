/*
 * Shows the evidence about a bucket and its account in a dialog with three tabs. The outer
 * component decides whether there is anything to ask: for a server that is merely compatible it
 * shows a notice instead. Otherwise `Evidence` starts one reading for the bucket, which the first
 * two tabs share, and one for the account. `SettingReading` stands between a reading and its tab
 * and passes on the evidence once there is some.
 */
import { ScrollText } from 'lucide-react';
import { useState } from 'react';
import { SettingReading } from '../bucket-settings/index.ts';
import { NeedsAws, useProviderCapabilities } from '../connections/index.ts';
import {
  Button,
  DialogBody,
  FramedDialogFooter,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  WorkDialog,
} from '../ui/index.ts';
import type { ToolDialogProps } from '../window/index.ts';
import { AnalyzerTab } from './AnalyzerTab.tsx';
import { OrganizationTab } from './OrganizationTab.tsx';
import { TrailTab } from './TrailTab.tsx';
import { useBucketEvidence, useOrganizationEvidence } from './useEvidence.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'tab'>;

/** What AWS itself has on record about a bucket and the reports on its account. Nothing can be changed here. */
export function AwsAuditEvidenceDialog({ isOpen, onOpenChange, ...subject }: Props) {
  // `Evidence` is not even mounted for a compatible server. Its hooks make the requests, so moving
  // them up here would ask such a server for records that it does not have.
  const { isCompatible } = useProviderCapabilities();
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="max-w-4xl"
      title={
        <>
          <ScrollText aria-hidden />
          AWS audit evidence
        </>
      }
      description="What AWS itself has on record: who has changed the bucket, who has access from outside, and which reports there are."
    >
      {isCompatible ? (
        <NeedsAws
          feature="AWS audit evidence"
          description="AWS keeps no records about the server that you are connected to."
          icon={<ScrollText />}
          className="flex-1"
        />
      ) : (
        <Evidence {...subject} onClose={() => onOpenChange(false)} />
      )}
    </WorkDialog>
  );
}

function Evidence({
  bucketName,
  tab = 'trail',
  onClose,
}: Pick<Props, 'bucketName' | 'tab'> & { onClose: () => void }) {
  // Both hooks run whichever tab is shown, so the account is asked about even if the user never
  // opens its tab.
  const ofBucket = useBucketEvidence(bucketName);
  const ofAccount = useOrganizationEvidence();
  // The `tab` that was asked for only sets the start. From then on the user's choice counts, and a
  // new value of the prop does not move it.
  const [shown, show] = useState(tab);
  // CloudTrail and Access Analyzer come in one reply, so their tabs share its loading and failure.
  // If only one source had trouble, that is told by the warnings inside the evidence.
  const bucketReading = { reading: ofBucket, what: 'records', loadingText: 'Asking AWS…' };
  return (
    <>
      <Tabs value={shown} onValueChange={show} className="flex min-h-0 flex-1 flex-col">
        <TabsList aria-label="Kinds of evidence" className="mx-5 mt-4">
          <TabsTrigger value="trail">CloudTrail events</TabsTrigger>
          <TabsTrigger value="analyzer">Access Analyzer</TabsTrigger>
          <TabsTrigger value="organization">Organization & Storage Lens</TabsTrigger>
        </TabsList>
        <DialogBody>
          <TabsContent value="trail" className="mt-0">
            <SettingReading {...bucketReading}>
              {(evidence) => <TrailTab evidence={evidence} />}
            </SettingReading>
          </TabsContent>
          <TabsContent value="analyzer" className="mt-0">
            <SettingReading {...bucketReading}>
              {(evidence) => <AnalyzerTab evidence={evidence} />}
            </SettingReading>
          </TabsContent>
          <TabsContent value="organization" className="mt-0">
            <SettingReading
              reading={ofAccount}
              what="reports on the account"
              permission="s3:ListStorageLensConfigurations"
              loadingText="Asking AWS…"
            >
              {(evidence) => <OrganizationTab evidence={evidence} />}
            </SettingReading>
          </TabsContent>
        </DialogBody>
      </Tabs>
      <FramedDialogFooter>
        <Button variant="outline" onClick={onClose}>
          Close
        </Button>
        <Button
          loading={ofBucket.isFetching || ofAccount.isFetching}
          loadingText="Asking AWS…"
          onClick={() => {
            // Refresh renews both readings, not just that of the open tab. The promises are not
            // awaited, as the button takes its loading state from the readings and keeps it until
            // the slower one is done.
            void ofBucket.refetch();
            void ofAccount.refetch();
          }}
        >
          Refresh
        </Button>
      </FramedDialogFooter>
    </>
  );
}
