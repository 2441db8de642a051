/*
 * Takes a duration and an optional label, has the `api` sign a URL for the object, and shows it
 * with the time it stops working. A submit passes the schema first and then `generate`, whose
 * `isPending` locks the fields and every way of closing. On success `endOf` works out the end and
 * `useShares` puts the new record on top of the history; on failure a toast gives the reason and
 * the form stays open. The URL sits in component state and is dropped before each new attempt and
 * after closing.
 */
import type { PresignedUrlRequest } from '@corvane/bridge/objects/browsing.ts';
import { zodResolver } from '@hookform/resolvers/zod';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import { RequestFailure } from '../../answers/answerOf.ts';
import { describeFailure } from '../../answers/describeFailure.ts';
import { ProviderGated, savedAccountsStore } from '../../connections/index.ts';
import { useChange, useSingleFlight } from '../../requests/index.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  Form,
  FormControl,
  FormDescription,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
  Input,
  useToast,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { GeneratedLink, type Link } from './GeneratedLink.tsx';
import { type PresignedUrlForm, presignedUrlFormSchema } from './presignedUrlFormSchema.ts';
import { ShareHistory } from './ShareHistory.tsx';
import { useShares } from './useShares.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'objectKey'>;

/** Makes a link with which anyone can read an object for some time. Mount it anew for each opening. */
function PresignedUrlDialog({ isOpen, onOpenChange, bucketName, objectKey }: Props) {
  const { push } = useToast();
  const [link, setLink] = useState<Link>();
  // The history is read only while the dialog is open.
  const { shares, add, forget } = useShares({ bucketName, key: objectKey }, isOpen);
  // `handleSubmit` calls `generate` with what the schema returns, so there the label is already
  // trimmed and the duration is a whole number from 1 to 10,080.
  const form = useForm<PresignedUrlForm>({
    resolver: zodResolver(presignedUrlFormSchema),
    defaultValues: { durationMinutes: 60, label: '' },
  });

  const makeLink = useChange({
    request: (request: PresignedUrlRequest) => api.generatePresignedUrl(request),
    reason: 'An unknown error occurred.',
  });
  // The link section is held back until `isPending` is false again, although `link` is set before
  // that.
  const { run: generate, isPending } = useSingleFlight(
    async ({ durationMinutes, label }: PresignedUrlForm) => {
      // The previous link goes first. If it stayed, a failed second attempt would leave it
      // standing beside the error, and the effect below would not return the focus to the
      // duration.
      setLink(undefined);
      // The form counts in minutes and the request in seconds: 60 becomes 3,600, and the upper
      // limit of 10,080 becomes 604,800, the seven days that Signature Version 4 allows.
      const expiresInSeconds = durationMinutes * 60;
      try {
        // A label that is blank after trimming is left out of the request.
        const { url, share } = await makeLink({
          bucketName,
          key: objectKey,
          expiresInSeconds,
          ...(label && { label }),
        });
        // `endOf` parses the URL, and a malformed one would throw. Because it runs inside the
        // `try`, that ends in the error toast and no link is shown.
        setLink({ url, ...endOf(url, expiresInSeconds) });
        // A reply can succeed without a record. The link is shown all the same, and only the
        // history gets no new entry.
        if (share) add(share);
        push({
          variant: 'success',
          title: 'URL Generated',
          message: 'Presigned URL has been successfully generated.',
        });
      } catch (error) {
        // The kind of error decides only the title. The message comes from `describeFailure` in
        // both cases and names the object.
        const title = error instanceof RequestFailure ? 'URL Generation Failed' : 'URL Generation Error';
        push({ variant: 'error', title, message: describeFailure('share', objectKey, error) });
      }
    },
  );

  // What was refused can be changed and tried again.
  const { setFocus } = form;
  // Runs on opening and again after a failed attempt. It waits for `isPending` to end because a
  // disabled input cannot take the focus, and it stays out of the way once there is a link, since
  // the copy button then focuses itself.
  useEffect(() => {
    if (!isPending && !link) setFocus('durationMinutes');
  }, [isPending, link, setFocus]);

  // Requests to close, such as Escape, are ignored while a link is being made. Otherwise the reply
  // would arrive with no dialog left to show a URL that is kept nowhere else.
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <FramedDialogContent
        hideClose={isPending}
        // Whoever has the link can read the object: it is not kept any longer than it shows.
        onCloseAutoFocus={() => setLink(undefined)}
      >
        <FramedDialogHeader>
          <DialogTitle>Generate Presigned URL</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            Create a temporary, shareable URL for the object: <ExactName name={objectKey} />. Specify how long
            the URL should be valid (in minutes).
          </DialogDescription>
        </FramedDialogHeader>
        <Form {...form}>
          <form onSubmit={form.handleSubmit(generate)} noValidate className="contents">
            <DialogBody className="flex flex-col gap-4">
              <FormField
                control={form.control}
                name="durationMinutes"
                render={({ field: { value, onChange, ...field } }) => (
                  <FormItem>
                    <FormLabel>Duration (minutes)</FormLabel>
                    <FormControl>
                      <Input
                        type="number"
                        placeholder="e.g., 60 for 1 hour"
                        disabled={isPending}
                        value={Number.isNaN(value) ? '' : value}
                        onChange={(event) => onChange(event.target.valueAsNumber)}
                        {...field}
                      />
                    </FormControl>
                    <FormDescription>
                      The URL will expire after this many minutes. Max: 10080 (7 days).
                    </FormDescription>
                    <FormMessage />
                  </FormItem>
                )}
              />
              <FormField
                control={form.control}
                name="label"
                render={({ field }) => (
                  <FormItem>
                    <FormLabel>Recipient or purpose (optional)</FormLabel>
                    <FormControl>
                      <Input placeholder="e.g., Acme legal review" disabled={isPending} {...field} />
                    </FormControl>
                    <FormDescription>
                      Saved locally as metadata so you can identify the share later.
                    </FormDescription>
                    <FormMessage />
                  </FormItem>
                )}
              />
              <InlineNotice variant="warning" title="Bearer-link security">
                Anyone with the URL can download until it expires. Native S3 links do not support passwords,
                download-count limits, or reliable per-link revocation. Corvane stores only share metadata,
                never the generated URL.
              </InlineNotice>
              {link && !isPending && <GeneratedLink {...link} />}
              {shares.length > 0 && <ShareHistory shares={shares} onForget={forget} />}
            </DialogBody>
            <FramedDialogFooter>
              <Button variant="outline" disabled={isPending} onClick={() => onOpenChange(false)}>
                {link ? 'Close' : 'Cancel'}
              </Button>
              <Button
                type="submit"
                variant={link ? 'outline' : 'default'}
                loading={isPending}
                loadingText="Generating…"
              >
                Generate URL
              </Button>
            </FramedDialogFooter>
          </form>
        </Form>
      </FramedDialogContent>
    </Dialog>
  );
}

/** The dialog, or why the connection's provider has no such links. */
export const GatedPresignedUrlDialog = ProviderGated(PresignedUrlDialog, {
  capability: 'presignedUrls',
  feature: 'Presigned URLs',
});

/** A link that was signed with a session's keys ends with them. Of keys that were typed in, nobody knows when that is. */
function endOf(url: string, seconds: number): Omit<Link, 'url'> {
  // Counted from the moment the reply is in: 3,600 seconds put the end 3,600,000 ms from now.
  const expiresAt = Date.now() + seconds * 1_000;
  const account = savedAccountsStore.getState().getActiveAccount();
  // This is falsy for an account with typed-in keys, for one without a known end, and when no
  // account is active. All three go on to the check of the URL below.
  const sessionEnd = account?.authMethod !== 'accessKey' && account?.expiresAt;
  // With ten minutes of session left and a link made for 60, the dialog shows the time in ten
  // minutes. A session that ends later than the link changes nothing and adds no note.
  if (sessionEnd && sessionEnd < expiresAt) {
    return { worksUntil: sessionEnd, endNote: ', when the session that signed it ends' };
  }
  // AWS puts this parameter into URLs signed with temporary credentials. It matters only when the
  // session's end is unknown, because a known one has been compared already.
  const mayEndEarlier = !sessionEnd && new URL(url).searchParams.has('X-Amz-Security-Token');
  return {
    worksUntil: expiresAt,
    endNote: mayEndEarlier ? ', unless the session that signed it ends earlier' : '',
  };
}
