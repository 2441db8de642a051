/*
 * Shows which changes to a bucket are needed before its hosted pages can be read by everybody, and
 * asks for consent. The list is built from the blockers that the caller found, so a setting that
 * is not in the way is not mentioned. Nothing is changed here: `onConfirm` starts the work, and
 * `pending` keeps the dialog open until it is over.
 */
import type { PageBlocker } from '@corvane/bridge/delivery/dropZones.ts';
import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { bucketArn } from '../../text/s3Addresses.ts';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  Button,
  ExactName,
} from '../../ui/index.ts';

interface Props {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  /**
   * May be empty, which the text shows as "(bucket root)".
   */
  uploadPrefix: string;
  /**
   * Each kind should occur once, since the blocker is also the React key of its list item.
   */
  blockers: readonly PageBlocker[];
  pending: boolean;
  onConfirm: () => void;
}

/** Asks before everybody may open the hosted pages, and says what that takes. */
export function PublicReadConfirmDialog({
  open,
  onOpenChange,
  bucketName,
  uploadPrefix,
  blockers,
  pending,
  onConfirm,
}: Props) {
  // Typed as a full record, so a new kind of blocker does not compile until its step is described
  // here.
  const steps: Record<PageBlocker, ReactNode> = {
    BlockPublicPolicy: (
      <>
        Disable <Code>BlockPublicPolicy</Code> on the bucket
      </>
    ),
    RestrictPublicBuckets: (
      <>
        Disable <Code>RestrictPublicBuckets</Code> on the bucket
      </>
    ),
    MissingPolicyStatement: (
      <>
        Add bucket policy statement <Code>DropZonesPublicRead</Code>: allow <Code>s3:GetObject</Code> on{' '}
        <Code>{`${bucketArn(bucketName)}/dropzones/*`}</Code>
      </>
    ),
  };
  // True once a public access block has to be relaxed. With just `MissingPolicyStatement` it is
  // false and the sentence about the ACL settings is left out; with `BlockPublicPolicy` as well it
  // is true.
  const isLowered = blockers.some((blocker) => blocker !== 'MissingPolicyStatement');
  // While the changes are being applied, requests to close are ignored and Cancel is disabled.
  return (
    <AlertDialog open={open} onOpenChange={(next) => !pending && onOpenChange(next)}>
      <AlertDialogContent className="wrap-anywhere">
        <AlertDialogHeader>
          <AlertDialogTitle>
            <TriangleAlert aria-hidden className="text-warning" />
            Make Drop Zones pages publicly readable?
          </AlertDialogTitle>
          <AlertDialogDescription>
            The following changes will be applied to <ExactName name={bucketName} />:
          </AlertDialogDescription>
        </AlertDialogHeader>
        <ul className="list-disc space-y-1.5 pl-5">
          {blockers.map((blocker) => (
            <li key={blocker}>{steps[blocker]}</li>
          ))}
        </ul>
        <p className="text-muted">
          Only files under dropzones/ (the hosted upload pages) become public. Vendor uploads under{' '}
          {uploadPrefix || '(bucket root)'} stay private.
          {isLowered &&
            ' BlockPublicAcls and IgnorePublicAcls are left at their current values — only the policy-related blocks are relaxed.'}{' '}
          You can revoke this any time from the Drop Zones modal.
        </p>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={pending}>Cancel</AlertDialogCancel>
          <Button loading={pending} loadingText="Applying & hosting…" onClick={onConfirm}>
            Apply & host
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

/**
 * Takes a single string, which is why the ARN above is put together in a template literal. It can
 * stand below its use because it is first needed at render time.
 */
const Code = ({ children }: { children: string }) => <code className="font-mono text-code">{children}</code>;
