import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { credentialsStore, useProviderCapabilities } from '../../connections/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { refreshBucketList } from '../bucket-list/bucketListStore.ts';
import { type BucketForm, optionsOf } from './bucketForm.ts';
import { findCreateButton } from './createButton.ts';
import { useCreateBucket } from './useCreateBucket.ts';

/** Codes with which the server refuses the name, and not what else was asked for. */
const nameRefusals = ['InvalidBucketName', 'BucketAlreadyExists', 'BucketAlreadyOwnedByYou'];

interface Handlers {
  /** There is a bucket as it was asked for. */
  onMade: () => void;
  onClose: () => void;
}

/** Makes the bucket of the form, and says what has come of it. */
export function useBucketCreation({ onMade, onClose }: Handlers) {
  const { push } = useToast();
  const { isCompatible } = useProviderCapabilities();
  const createBucket = useCreateBucket();
  /** Why there is no bucket. */
  const [problem, setProblem] = useState('');
  /** Why the server does not take a name. */
  const [refusal, setRefusal] = useState({ bucketName: '', reason: '' });
  const [website, setWebsite] = useState({ isOpen: false, bucketName: '', websiteUrl: '' });

  const tellSuccess = ({ bucketName, staticWebsiteHostingEnabled }: BucketForm, websiteUrl = '') => {
    if (websiteUrl) setWebsite({ isOpen: true, bucketName, websiteUrl });
    if (staticWebsiteHostingEnabled) {
      const place = websiteUrl
        ? `Website URL: ${websiteUrl}`
        : 'Only the provider of this storage knows where its website is.';
      push({
        variant: 'success',
        title: 'Bucket Created with Static Website Hosting',
        message: `Bucket "${bucketName}" created successfully. ${place}`,
      });
      // A bucket without a website is seen in the list, where there is one.
    } else if (!findCreateButton())
      push({ variant: 'success', title: 'Bucket created', message: bucketName });
  };

  const tellFailure = (error: unknown, { bucketName }: BucketForm) => {
    const message = messageOf(error, 'An unexpected network error occurred.');
    const isRefused = error instanceof RequestFailure;
    push({
      variant: 'error',
      title: isRefused ? 'Bucket Creation Failed' : 'Bucket Creation Error',
      message,
    });
    const code = isRefused ? error.code : undefined;
    if (code && nameRefusals.includes(code)) setRefusal({ bucketName, reason: message });
    // Who has declined knows of it.
    else if (code !== 'USER_CANCELED') {
      setProblem(message);
      // The bucket may be there all the same.
      void refreshBucketList();
    }
  };

  const { run: create, isPending } = useSingleFlight(async (form: BucketForm) => {
    setProblem('');
    const { bucketName } = form;
    const region = isCompatible ? credentialsStore.getState().region : form.region;
    try {
      const { websiteUrl } = await createBucket({ bucketName, region, s3Options: optionsOf(form) });
      tellSuccess(form, websiteUrl);
      onMade();
      void refreshBucketList().then((reason) => {
        if (!reason) return;
        const message = `Bucket created, but the list refresh failed: ${reason}`;
        push({ variant: 'error', title: 'List Refresh Error', message });
      });
    } catch (error) {
      if (!isThere(error)) return tellFailure(error, form);
      push({
        variant: 'error',
        title: 'Bucket Created — Configuration Incomplete',
        message: messageOf(error, ''),
        // Nothing else tells what is incomplete.
        duration: 30_000,
      });
      void refreshBucketList();
    }
    onClose();
  });

  return {
    create,
    isPending,
    problem,
    refusalOf: (bucketName: string) => (refusal.bucketName === bucketName ? refusal.reason : ''),
    website: { ...website, onClose: () => setWebsite({ ...website, isOpen: false }) },
  };
}

/** Whether the bucket was made all the same, and only not set up as asked. */
function isThere(error: unknown): boolean {
  return error instanceof RequestFailure && !!Object(error.reply).bucketCreated;
}
