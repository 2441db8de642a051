import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { useChange } from '../../../requests/index.ts';

/** An object that is chosen for one side. Each change of it is another one, so that a late answer can be told by it. */
export interface ChosenObject extends ObjectAddress {
  isLoading?: boolean;
  text?: Blob;
  error?: string;
}

/** The object of one side, and how it is changed and read. */
export function useChosenObject(initial: ObjectAddress) {
  const [object, setObject] = useState<ChosenObject>(initial);
  const read = useChange({
    request: (address: ObjectAddress) => api.tier4GetObjectTextContent(address),
    reason: 'Failed to load content',
  });

  const load = async () => {
    const { bucketName, key } = object;
    const asked: ChosenObject = { bucketName, key, isLoading: true };
    setObject(asked);
    const answered = await read({ bucketName, key }).then(
      ({ text }) => ({ bucketName, key, text }),
      (error) => ({ bucketName, key, error: messageOf(error, unknownReason) }),
    );
    setObject((current) => (current === asked ? answered : current));
  };
  return { object, onChange: setObject, onLoad: load };
}

const unknownReason = 'Unable to load object. Check the bucket, key, and permissions, then retry.';
