/*
 * Makes, changes or forgets an environment. The fields work on a local copy, which goes over the
 * bridge only on Save. Choosing a folder, saving and forgetting share one runner, so they have one
 * pending state and one failure message, and the dialog cannot be closed while one of them runs.
 */
import type { EnvironmentInput, PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import { type FormEvent, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useDistributions } from '../../delivery/index.ts';
import { dataOf, useChange, useSingleFlight } from '../../requests/index.ts';
import {
  Button,
  Checkbox,
  ChoiceField,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  FieldHint,
  InlineNotice,
  Label,
  TextField,
} from '../../ui/index.ts';
import { environmentsKey } from '../useEnvironments.ts';

/**
 * There is no flag for being open: the dialog is open as long as it is mounted, so `onClose` has
 * to make the caller stop rendering it.
 */
interface Props {
  /** None for a new one. */
  environment: PublishEnvironment | undefined;
  /**
   * Called after a save and before `onClose`, but not after forgetting. For a new environment this
   * is how the caller learns its id.
   */
  onSaved: (id: string) => void;
  onClose: () => void;
}

/**
 * Where a new environment starts. It has no `id`, and `submit` goes by that. Save stays disabled
 * until the name, the folder and the distribution are filled in.
 */
const empty: EnvironmentInput = {
  name: '',
  folder: '',
  distributionId: '',
  startPage: 'index.html',
  followsSyncs: true,
};

/** Says which folder goes to which distribution. */
export function EnvironmentDialog({ environment, onSaved, onClose }: Props) {
  // `useState` takes its argument on the first render only, so a later change of the `environment`
  // prop does not reach the fields. Editing another environment needs a fresh mount.
  const [form, setForm] = useState<EnvironmentInput>(environment ?? empty);
  const set = (changes: Partial<EnvironmentInput>) => setForm({ ...form, ...changes });
  const distributions = useDistributions();
  // Empty while the list loads or when it failed; the field's placeholder or fault then tells
  // which. A distribution id that the form already has is kept, so an existing environment can be
  // saved even without the list.
  const found = dataOf(distributions)?.distributions ?? [];
  // Serves both saving and forgetting, as the bridge method takes either `{ environment }` or `{
  // forget }`. Its parameter type is derived from that method, so the two cannot drift apart.
  const save = useChange({
    request: (wanted: Parameters<typeof api.zavuPublishSaveEnvironment>[0]) =>
      api.zavuPublishSaveEnvironment(wanted),
    touches: () => [environmentsKey],
  });
  const chooseFolder = useChange({ request: () => api.zavuPublishChooseFolder() });
  const [failure, setFailure] = useState<string>();
  // Clears the last failure before each piece of work and turns a thrown error into the notice.
  // The callbacks stand after the `await` inside `work`, so a failed save skips them and leaves
  // the dialog open with what was typed.
  const { run, isPending } = useSingleFlight(async (work: () => Promise<unknown>) => {
    setFailure(undefined);
    try {
      await work();
    } catch (error) {
      setFailure(messageOf(error, 'The environment could not be saved'));
    }
  });
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    void run(async () => {
      const { environments } = await save({ environment: form });
      // An existing environment keeps its id. A new one has none yet, so the last entry of the
      // reply is taken, which relies on new ones being put at the end: a reply of a, b and the new
      // c gives c's id.
      onSaved(form.id ?? environments.at(-1)!.id);
      onClose();
    });
  };
  return (
    <Dialog open onOpenChange={() => !isPending && onClose()}>
      <DialogContent className="max-w-xl" hideClose={isPending}>
        <DialogHeader>
          <DialogTitle>{environment ? 'Change environment' : 'New environment'}</DialogTitle>
          <DialogDescription>
            A distribution that reads a private bucket is made under CloudFront, with “Create Distribution”.
          </DialogDescription>
        </DialogHeader>
        <form id="environment" className="grid gap-4" onSubmit={submit}>
          <TextField
            label="Name"
            placeholder="Production"
            value={form.name}
            onChange={(name) => set({ name })}
          />
          <div className="flex items-end gap-2">
            <div className="min-w-0 flex-1">
              <TextField
                label="Folder that your build makes"
                placeholder="None chosen"
                readOnly
                value={form.folder}
                onChange={() => {}}
              />
            </div>
            <Button
              variant="outline"
              onClick={() =>
                run(async () => {
                  const { folder } = await chooseFolder();
                  // A reply without a folder leaves the earlier choice as it was.
                  if (folder) set({ folder });
                })
              }
            >
              Choose…
            </Button>
          </div>
          <ChoiceField
            label="Distribution"
            placeholder={distributions.isPending ? 'Loading distributions…' : 'Choose a distribution'}
            choices={Object.fromEntries(
              found.map(({ Id, DomainName, Comment }) => [
                Id,
                Comment ? `${Comment} (${DomainName})` : DomainName,
              ]),
            )}
            value={form.distributionId}
            onChange={(distributionId) => set({ distributionId })}
            fault={
              distributions.isError ? messageOf(distributions.error, 'They could not be listed') : undefined
            }
            hint="Its files go to the bucket from which it gets its pages."
          />
          <TextField label="Start page" value={form.startPage} onChange={(startPage) => set({ startPage })} />
          <div className="grid gap-1.5">
            <Label className="gap-2.5 font-normal">
              <Checkbox
                checked={form.followsSyncs}
                onCheckedChange={(state) => set({ followsSyncs: state === true })}
              />
              Show visitors what folder syncs change in this bucket
            </Label>
            <FieldHint>
              CloudFront then drops its copies of changed files, as it does after each deploy. The first 1,000
              paths a month are free, and each one after that costs 0.005 USD. Changes of a minute are
              gathered, and more than 30 count as one.
            </FieldHint>
          </div>
        </form>
        {failure && <InlineNotice variant="danger">{failure}</InlineNotice>}
        <DialogFooter>
          {environment && (
            <Button
              variant="ghost"
              className="-ml-3 mr-auto text-danger"
              disabled={isPending}
              onClick={() =>
                run(async () => {
                  // Goes by the id of the environment that was opened, so unsaved edits in the
                  // form play no part.
                  await save({ forget: environment.id });
                  onClose();
                })
              }
            >
              Forget it
            </Button>
          )}
          <Button variant="outline" disabled={isPending} onClick={onClose}>
            Cancel
          </Button>
          <Button
            type="submit"
            form="environment"
            disabled={!form.name.trim() || !form.folder || !form.distributionId}
            loading={isPending}
          >
            Save
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
