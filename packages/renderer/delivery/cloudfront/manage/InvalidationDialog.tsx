/*
 * Collects paths, one to a line, and hands them to the `invalidate` of the distribution's shared
 * actions. The text lives here, while progress and messages belong to those actions, so the dialog
 * has only to stay open while they are busy and close once they report success.
 */
import { useState } from 'react';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Field,
  Textarea,
} from '../../../ui/index.ts';
import type { DistributionChanges } from './useDistributionActions.ts';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  changes: DistributionChanges;
}

/**
 * Serves as the starting text, the placeholder and the value restored after success.
 */
const everything = '/*';

/** Asks which paths CloudFront should fetch anew. */
export function InvalidationDialog({ isOpen, onClose, changes: { isBusy, invalidate } }: Props) {
  const [text, setText] = useState(everything);
  // '/a', a blank line and ' /b ' give ['/a', '/b']. Repeated paths are kept, and an empty result
  // disables the button.
  const paths = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const submit = () =>
    invalidate(paths, () => {
      // Runs only on success; after a failure or a declined review the dialog stays open with the
      // paths as typed.
      setText(everything);
      onClose();
    });
  return (
    <Dialog open={isOpen} onOpenChange={() => !isBusy && onClose()}>
      <DialogContent className="max-w-md" hideClose={isBusy}>
        <DialogHeader>
          <DialogTitle>Create Invalidation</DialogTitle>
          <DialogDescription>
            Enter the paths you want to invalidate (one per line). Use <code>/*</code> to invalidate
            everything.
          </DialogDescription>
        </DialogHeader>
        <Field label="Paths">
          {(attributes) => (
            <Textarea
              {...attributes}
              rows={5}
              className="min-h-28 font-mono text-xs"
              placeholder={everything}
              disabled={isBusy}
              value={text}
              onChange={({ target }) => setText(target.value)}
            />
          )}
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={isBusy} onClick={onClose}>
            Cancel
          </Button>
          <Button
            disabled={!paths.length}
            loading={isBusy}
            loadingText="Creating invalidation…"
            onClick={submit}
          >
            Invalidate
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
