/*
 * Validates the entered keys, writes them as a profile, records a saved account for it and, where
 * that suits the current session, signs in with it. The order matters: the question about an
 * existing profile comes before the write, and the account is kept before anything tries to open
 * it. A failure at any step ends up as text in the dialog, which stays open for another try. Two
 * refs outlast the awaits: one tells whether the dialog was closed meanwhile, the other which
 * profile name was already written.
 */
import { zodResolver } from '@hookform/resolvers/zod';
import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { useForm } from 'react-hook-form';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import {
  askToConfirm,
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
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
  Input,
  useToast,
} from '../../ui/index.ts';
import { switchToSavedAccount } from '../session/switchToSavedAccount.ts';
import { openAuthDoctor } from '../signInRequests.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { keepAccount } from '../stores/keepAccount.ts';
import { usesAwsProfile } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { type AccessKeyProfile, accessKeyProfileSchema } from './accessKeyProfileSchema.ts';
import { awsProfilesKey, createAwsProfile } from './useAwsProfiles.ts';

/**
 * The parent owns the open state: the dialog only calls onClose, and the parent has to turn open
 * to false.
 */
interface CreateAwsProfileDialogProps {
  open: boolean;
  onClose: () => void;
  /** Awaited before the dialog closes. The user then stays signed in as they are. */
  onProfileCreated?: (profile: { profileName: string; region: string }) => unknown;
}

/**
 * One input of the form. The name must be a key of the schema's type, which ties the input to its
 * validation message.
 */
interface Field {
  name: keyof AccessKeyProfile;
  label: string;
  placeholder: string;
  help?: string;
  isSecret?: true;
}

/** Where the profile is written, as people on this system name it. */
const credentialsFile = navigator.platform.startsWith('Win')
  ? '%USERPROFILE%\\.aws\\credentials'
  : '~/.aws/credentials';

/**
 * Rendered in this order. Those marked isSecret become password inputs, and a help text appears
 * beneath its input.
 */
const fields: Field[] = [
  { name: 'profileName', label: 'Profile Name', placeholder: 'myProfile' },
  {
    name: 'accessKeyId',
    label: 'AWS Access Key ID',
    placeholder: 'AKIA...',
    help: 'The AWS Access Key ID of your IAM user',
  },
  {
    name: 'secretAccessKey',
    label: 'AWS Secret Access Key',
    placeholder: '********',
    help: `Your keys are saved as plain text in ${credentialsFile}, where AWS tools look by default.`,
    isSecret: true,
  },
  {
    name: 'sessionToken',
    label: 'AWS Session Token (Optional)',
    placeholder: 'IQoJb3JpZ2luX2Vj...',
    help: 'Required if using temporary credentials',
    isSecret: true,
  },
  {
    name: 'region',
    label: 'AWS Region',
    placeholder: 'us-east-1',
    help: 'The default region for AWS operations',
  },
];

/**
 * Serves as both the initial values and the reset values. Every key is present as a string, so the
 * inputs are controlled from the first render and a reset overwrites all of them.
 */
const empty: AccessKeyProfile = {
  profileName: '',
  accessKeyId: '',
  secretAccessKey: '',
  sessionToken: '',
  region: '',
};

/** Asks for access keys, writes them into the user's AWS files as a profile, and opens that as a saved account. */
export function CreateAwsProfileDialog({ open, onClose, onProfileCreated }: CreateAwsProfileDialogProps) {
  const queries = useQueryClient();
  const { push } = useToast();
  const form = useForm<AccessKeyProfile>({
    resolver: zodResolver(accessKeyProfileSchema),
    defaultValues: empty,
  });
  // Holds failures of the save itself; validation messages of single fields live in the form state
  // instead.
  const [error, setError] = useState('');
  // Stays true until the whole save has settled, including the question and the sign-in, and
  // meanwhile hides the close control and shows the submit button as loading.
  const { isSubmitting } = form.formState;
  /** Counts the closings: what was begun before one says nothing to the dialog that opens after it. */
  const closings = useRef(0);
  /** The profile that this opening of the dialog has written, and may mend without a question. */
  const written = useRef<string>(undefined);

  // Cancel, a dismissal by the dialog and a finished save all end here, so the clean-up is the
  // same for each.
  const close = () => {
    closings.current++;
    written.current = undefined;
    // No secret outlives the dialog.
    form.reset(empty);
    setError('');
    onClose();
  };

  // The callback runs only with values that passed the schema; otherwise the form shows its field
  // messages and nothing is written.
  const save = form.handleSubmit(async (profile) => {
    // Compared again after the awaits. If this is 0 and the user cancels during the write, the
    // counter becomes 1, and the late result neither closes a reopened dialog nor puts an error
    // into it.
    const before = closings.current;
    setError('');
    try {
      const { profileName, accessKeyId: accessKey, secretAccessKey: secretKey, region } = profile;
      // After a failed sign-in the user can correct the secret and submit the same name without
      // being asked about the profile just written. Another name is looked up again. Declining
      // returns with the form untouched.
      if (profileName !== written.current && !(await mayWrite(profileName))) return;
      await createAwsProfile({
        profileName,
        accessKey,
        secretKey,
        region,
        sessionToken: profile.sessionToken,
      });
      // Noted right after the write, because the later steps can still throw and the retry depends
      // on it.
      written.current = profileName;
      // The matcher finds an account that already uses this profile, so that one is updated under
      // its own id and no second one is added. The id returned is the one to open.
      const { id } = keepAccount(
        { label: profileName, authMethod: 'accessKey', region, profileName },
        undefined,
        (account) => usesAwsProfile(account, profileName),
      );
      // Done before the callback, so that lists of profiles on screen are refreshed by the time
      // the caller goes on with the new one.
      await queries.invalidateQueries({ queryKey: awsProfilesKey });
      await onProfileCreated?.({ profileName, region });
      // Who goes on with the profile themselves, or has left, did not ask for another account.
      const isAwaited = !onProfileCreated && closings.current === before;
      // Without a callback and with the dialog still open, the account is opened whoever is signed
      // in. With a callback, or after closing, it is opened only if that displaces no other
      // session. The result is false too when the user chooses to stay.
      const isOpen = (isAwaited || replacesSession(id)) && (await openAccount(id));
      if (!isOpen && !onProfileCreated)
        push({
          title: 'Profile saved',
          message: `"${profileName}" is one of your saved accounts now. You are still signed in as before.`,
        });
      if (closings.current === before) close();
    } catch (error) {
      if (closings.current === before) setError(messageOf(error, 'Failed to create profile'));
    }
  });

  // A dismissal goes through close as Cancel does, so the secrets are cleared either way. Native
  // validation is off, which leaves the messages to the schema.
  return (
    <Dialog open={open} onOpenChange={(next) => !next && close()}>
      <FramedDialogContent hideClose={isSubmitting}>
        <FramedDialogHeader>
          <DialogTitle>Create New AWS Profile</DialogTitle>
          <DialogDescription>Add credentials for a profile stored on this device.</DialogDescription>
        </FramedDialogHeader>
        <Form {...form}>
          <form onSubmit={save} noValidate className="contents">
            <DialogBody className="flex flex-col gap-4">
              {fields.map(({ name, label, placeholder, help, isSecret }) => (
                <FormField
                  key={name}
                  control={form.control}
                  name={name}
                  render={({ field }) => (
                    <FormItem>
                      <FormLabel>{label}</FormLabel>
                      <FormControl>
                        <Input
                          {...field}
                          type={isSecret ? 'password' : 'text'}
                          placeholder={placeholder}
                          autoComplete="off"
                          spellCheck={false}
                        />
                      </FormControl>
                      {help && <FormDescription className="text-pretty">{help}</FormDescription>}
                      <FormMessage />
                    </FormItem>
                  )}
                />
              ))}
              {error && (
                <p role="alert" className="select-text text-danger">
                  {error}{' '}
                  <Button variant="link" onClick={() => openAuthDoctor({ errorMessage: error })}>
                    Why? Run Auth Doctor
                  </Button>
                </p>
              )}
            </DialogBody>
            <FramedDialogFooter>
              <Button variant="ghost" onClick={close}>
                Cancel
              </Button>
              <Button type="submit" loading={isSubmitting} loadingText="Saving…">
                Create profile
              </Button>
            </FramedDialogFooter>
          </form>
        </Form>
      </FramedDialogContent>
    </Dialog>
  );
}

/** Asks before the only copy of another access key is lost. */
async function mayWrite(profileName: string): Promise<boolean> {
  // If the profiles cannot be read this throws, and the save stops before it could overwrite a key
  // unasked. Names are compared exactly, including case.
  const { profiles } = await answerOf(api.fetchAwsProfiles());
  if (!profiles.some((profile) => profile.profileName === profileName)) return true;
  return await askToConfirm({
    title: `Replace the access key of "${profileName}"?`,
    message: `This computer's AWS files already have a profile "${profileName}". The AWS CLI and other programs will use the new key too, and the old one cannot be brought back.`,
    confirmLabel: 'Replace key',
  });
}

/** Whether nobody is signed in, or only with the keys that the new ones replace. */
function replacesSession(id: string): boolean {
  // An empty access key id counts as nobody signed in. When the id is that of the active account,
  // its session should move to the new keys, so opening it is a renewal.
  return !credentialsStore.getState().accessKeyId || id === savedAccountsStore.getState().activeAccountId;
}

/** Answers whether the account is signed in now; not when the user has decided to stay. */
async function openAccount(id: string): Promise<boolean> {
  // Looked up afresh by id, as the list may have changed during the awaits before; an account no
  // longer there is not opened.
  const account = savedAccountsStore.getState().accounts.find((one) => one.id === id);
  if (!account) return false;
  const result = await switchToSavedAccount(account);
  // Staying by choice is no error and answers false. Only a real failure throws, and the caller's
  // catch shows the text, which says first that the profile is already saved.
  if (!result.success && !result.hasStayed)
    throw new Error(`The profile is saved, but signing in with it failed: ${result.error}`);
  return result.success;
}
