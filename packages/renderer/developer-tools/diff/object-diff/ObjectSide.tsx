/*
 * Draws the form for one object's address and reports edits and load requests to its owner. It
 * keeps no state: both fields show what `object` holds, so an edit appears once the owner has
 * passed it back.
 */
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { Button, InlineNotice, Section, TextField } from '../../../ui/index.ts';
import type { ChosenObject } from './useChosenObject.ts';

interface Props {
  title: string;
  object: ChosenObject;
  /**
   * Gets a new address with both parts and nothing else. As the hook stores it in place of the old
   * object, an edit also drops the loaded text, the error and the loading state.
   */
  onChange: (object: ObjectAddress) => void;
  onLoad: () => void;
}

/** Where one side's object is, and how it was read. */
export function ObjectSide({ title, object, onChange, onLoad }: Props) {
  const { bucketName, key, isLoading = false, error } = object;
  return (
    <Section title={title}>
      <form
        className="flex items-end gap-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          onLoad();
        }}
      >
        <div className="min-w-0 flex-2">
          <TextField
            label="Bucket name"
            value={bucketName}
            onChange={(text) => onChange({ bucketName: text, key })}
          />
        </div>
        <div className="min-w-0 flex-3">
          <TextField
            label="Object key"
            value={key}
            onChange={(text) => onChange({ bucketName, key: text })}
          />
        </div>
        <Button
          type="submit"
          variant="outline"
          aria-label="Load"
          className="min-w-16"
          loading={isLoading}
          disabled={!bucketName || !key}
        >
          {!isLoading && 'Load'}
        </Button>
      </form>
      {error && (
        <InlineNotice variant="danger" className="mt-2">
          {error}
        </InlineNotice>
      )}
    </Section>
  );
}
