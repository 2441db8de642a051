/*
 * Turns a bucket name and an object key into addresses that can be copied one by one. The fields
 * hold what the user types in local state, and each change renders again and sends the current
 * values through uriFormats, so the list needs no submit step and keeps no results of its own. The
 * stores are read with getState rather than subscribed to, so a change of connection does not by
 * itself redraw an open dialog.
 */
import { useState } from 'react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import {
  Button,
  CopyButton,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  TextField,
} from '../../ui/index.ts';
import { uriFormats } from './uriFormats.ts';

interface Props {
  /**
   * The parent owns this state: the dialog asks for a change through onOpenChange and stays as it
   * is until the prop follows.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What the fields begin with. */
  bucketName: string;
  objectKey: string;
}

/** Writes where an object lies in the ways that other programs want it. Mount it anew for each opening. */
export function UriBuilderDialog({ open, onOpenChange, ...initial }: Props) {
  // The initializer runs only at mount, so the Region of the app is a starting value that typing
  // here never writes back to the store.
  const [region, setRegion] = useState(() => regionStore.getState().region);
  // useState ignores its argument after the first render, so new props would not reach the fields
  // of a dialog that is still mounted.
  const [bucketName, setBucketName] = useState(initial.bucketName);
  const [key, setKey] = useState(initial.objectKey);
  /** Compatible servers have addresses without a Region. */
  const isAws = !credentialsStore.getState().endpointUrl;
  // The results wait for a bucket name, as no format can be written without one. A cleared Region
  // field still gives results, since uriFormats falls back to us-east-1.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <FramedDialogContent className="max-w-dialog">
        <FramedDialogHeader>
          <DialogTitle>S3 URI Builder</DialogTitle>
          <DialogDescription>Generate S3 URIs and ARNs for the selected object.</DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="grid gap-4">
          <div className="flex gap-3 *:flex-1">
            {isAws && (
              <TextField label="Region" placeholder="us-east-1" value={region} onChange={setRegion} />
            )}
            <TextField
              label="Bucket Name"
              placeholder="my-bucket"
              value={bucketName}
              onChange={setBucketName}
            />
          </div>
          <TextField
            label="Object Key"
            placeholder="path/to/object.txt"
            value={key}
            onChange={setKey}
            autoFocus
          />
          {bucketName && (
            <section className="grid gap-2">
              <h3 className="font-medium text-sm">Generated Formats</h3>
              <dl className="divide-y divide-line rounded-md border border-line bg-canvas">
                {uriFormats({ bucketName, key }, region).map(({ label, value }) => (
                  <div key={label} className="grid grid-cols-[1fr_auto] items-center gap-x-2 px-3 py-2">
                    <dt className="text-muted text-xs">{label}</dt>
                    <dd>
                      <ExactName name={value} className="break-all" />
                    </dd>
                    <dd className="col-start-2 row-span-2 row-start-1">
                      <CopyButton
                        label={`Copy ${label}`}
                        text={value}
                        failure="Could not copy. Select and copy the generated value manually."
                      />
                    </dd>
                  </div>
                ))}
              </dl>
            </section>
          )}
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            Close
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
