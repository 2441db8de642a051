/*
 * Reads the account's reusable CloudFront resources and lays out the forms that attach, create and
 * promote them. One read supplies both the choices of the attachments form and the list of what
 * could not be read, which is split into missing rights and other failures. Staged attachments go
 * up through `onConfigChange`, while creating and promoting are left to their own components. A
 * listing that fails takes away choices but not the form, so current attachments stay visible.
 */
import type { DistributionConfig } from '@corvane/bridge/delivery/distributions.ts';
import type { UnavailableResources } from '@corvane/bridge/delivery/specialistResources.ts';
import { RequestFailure } from '../../../answers/answerOf.ts';
import { messageOf } from '../../../answers/messageOf.ts';
import { dataOf, useRead } from '../../../requests/index.ts';
import { FieldHint, InlineNotice, NoticeButton } from '../../../ui/index.ts';
import { AttachmentsForm } from './AttachmentsForm.tsx';
import { CreateResource } from './CreateResource.tsx';
import { PromoteStaging } from './PromoteStaging.tsx';

interface Props {
  distributionId: string;
  config: DistributionConfig;
  disabled: boolean;
  /** Gets the configuration with other attachments. Nothing has been sent. */
  onConfigChange: (config: DistributionConfig) => void;
}

/** What few need: policies, firewall and logs of a distribution, and the way of a tested one into production. */
export function SpecialistControls({ distributionId, config, disabled, onConfigChange }: Props) {
  // The key begins with 'cloudFront', one of the beginnings in `touchedByDistributions`, so a
  // promotion makes these lists old as well.
  const reading = useRead({
    key: ['cloudFront', 'specialistResources'],
    request: () => api.listCloudFrontSpecialistResources(),
    reason: 'Unknown error',
    isGlobal: true,
    staleTime: 0,
  });
  const unavailable = unavailableIn(reading);
  // The split decides the tone. If every unread list is merely denied, a failed request shows just
  // the hint about rights; one list that failed with another code, or a failure that names no
  // list, brings up the failure notice with its retry button.
  const denied = unavailable.filter(isCloudFrontAccessDenied);
  const others = unavailable.filter((each) => !isCloudFrontAccessDenied(each));
  // The form is keyed by the configuration's JSON, so a changed configuration mounts it afresh and
  // drops choices made against the old one. On an error it gets an empty object for its lists,
  // which yields no options.
  return (
    <fieldset
      disabled={disabled}
      aria-label="CloudFront specialist controls"
      className="min-w-0 flex flex-col gap-4 border-line border-t pt-4"
    >
      <div>
        <h3 className="font-medium">Specialist controls</h3>
        <p className="text-muted text-xs">
          Attach reusable policies, WAF, real-time logs and field encryption; create resources; or promote a
          tested staging distribution.
        </p>
      </div>
      {reading.isError && (!unavailable.length || !!others.length) && (
        <InlineNotice variant="danger" title="Specialist inventory failed">
          {messageOf(reading.error, 'Unknown error')}
          <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
            Try again
          </NoticeButton>
        </InlineNotice>
      )}
      <AttachmentsForm
        key={JSON.stringify(config)}
        config={config}
        lists={(!reading.isError && dataOf(reading)) || {}}
        isLoading={reading.isFetching}
        onStage={onConfigChange}
      />
      {!!denied.length && (
        <FieldHint>
          Not listed because this identity lacks{' '}
          {denied.map(({ action, label }) => `${action} (${label.toLowerCase()})`).join(', ')}. Current
          attachments are still shown and kept when you stage changes.
        </FieldHint>
      )}
      {!!others.length && (
        <p className="text-pretty text-warning text-xs">
          Could not list {others.map(({ label, code }) => `${label.toLowerCase()} (${code})`).join(', ')}.
          Current attachments are still shown and kept.
        </p>
      )}
      <div className="grid gap-6 border-line border-t pt-4 md:grid-cols-2">
        <CreateResource />
        <PromoteStaging distributionId={distributionId} />
      </div>
    </fieldset>
  );
}

/** What could not be listed; a list of which nothing came fails, and names all. */
function unavailableIn(reading: { error: Error | null } | { data: unknown }): UnavailableResources[] {
  // `unavailable` can come with a failure or with an answer that succeeded in part. A
  // `RequestFailure` carries the reply it was made of; in all other cases `dataOf` is asked, and a
  // missing list ends as an empty array.
  const failure = 'error' in reading && reading.error;
  const answer = failure instanceof RequestFailure ? failure.reply : dataOf(reading);
  return (answer as { unavailable?: UnavailableResources[] } | undefined)?.unavailable ?? [];
}

/**
 * Matches anywhere in the code and in either case, so 'AccessDeniedException' counts as a missing
 * right too.
 */
const isCloudFrontAccessDenied = ({ code }: UnavailableResources) =>
  /AccessDenied|UnauthorizedOperation|NotAuthorized/i.test(code);
