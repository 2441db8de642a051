import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useConnectionKey } from '../../connections/index.ts';
import { useChange, useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';

const life = 15 * 60;

/** Makes a link that works for 15 minutes, and copies it. It is kept while the user stays at its object. */
export function useQuickLink({ bucketName, key }: ObjectAddress) {
  const { push } = useToast();
  const { connection } = useConnectionKey();
  /** Whom a link is for: it goes nowhere else. */
  const owner = JSON.stringify([connection, bucketName, key]);
  const shown = useRef(owner);
  const [link, setLink] = useState<{ url: string; owner: string }>();
  useEffect(() => {
    shown.current = owner;
    // The link must not come back with the object either: it may have ended by then.
    return () => {
      shown.current = '';
      setLink(undefined);
    };
  }, [owner]);

  const makeLink = useChange({
    request: () => api.generatePresignedUrl({ bucketName, key, expiresInSeconds: life }),
    reason: "Couldn't generate presigned URL.",
  });
  const { run: make, isPending } = useSingleFlight(async () => {
    try {
      const { url } = await makeLink();
      if (shown.current !== owner) return;
      setLink({ url, owner });
      const isCopied = await api.writeClipboardText(url).then(
        () => true,
        () => false,
      );
      push({
        variant: 'success',
        title: 'Presigned URL ready (15 min)',
        message: isCopied
          ? 'Copied to clipboard.'
          : 'Clipboard access denied — copy manually from the panel.',
      });
    } catch (error) {
      if (shown.current !== owner) return;
      push({
        variant: 'error',
        title: 'Failed',
        message: messageOf(error, "Couldn't generate presigned URL."),
      });
    }
  });
  return {
    url: link?.owner === owner ? link.url : undefined,
    make,
    isPending,
    dismiss: () => setLink(undefined),
  };
}
