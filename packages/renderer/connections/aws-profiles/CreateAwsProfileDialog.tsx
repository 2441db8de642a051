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
} from '../../ui/index.ts';
import { switchToSavedAccount } from '../session/switchToSavedAccount.ts';
import { openAuthDoctor } from '../signInRequests.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { keepAccount } from '../stores/keepAccount.ts';
import { usesAwsProfile } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { type AccessKeyProfile, accessKeyProfileSchema } from './accessKeyProfileSchema.ts';
import { awsProfilesKey, createAwsProfile } from './useAwsProfiles.ts';

interface CreateAwsProfileDialogProps {
  open: boolean;
  onClose: () => void;
  /** Awaited before the dialog closes. */
  onProfileCreated?: (profile: { profileName: string; region: string }) => unknown;
}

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

const empty: AccessKeyProfile = {
  profileName: '',
  accessKeyId: '',
  secretAccessKey: '',
  sessionToken: '',
  region: '',
};

/** Asks for access keys, writes them into the user's AWS files as a profile and keeps that as a saved account. */
export function CreateAwsProfileDialog({ open, onClose, onProfileCreated }: CreateAwsProfileDialogProps) {
  const queries = useQueryClient();
  const form = useForm<AccessKeyProfile>({
    resolver: zodResolver(accessKeyProfileSchema),
    defaultValues: empty,
  });
  const [error, setError] = useState('');
  const { isSubmitting } = form.formState;
  /** Counts the closings: what was begun before one says nothing to the dialog that opens after it. */
  const closings = useRef(0);
  /** The profile that this opening of the dialog has written, and may mend without a question. */
  const written = useRef<string>(undefined);

  const close = () => {
    closings.current++;
    written.current = undefined;
    // No secret outlives the dialog.
    form.reset(empty);
    setError('');
    onClose();
  };

  const save = form.handleSubmit(async (profile) => {
    const before = closings.current;
    setError('');
    try {
      const { profileName, accessKeyId: accessKey, secretAccessKey: secretKey, region } = profile;
      if (profileName !== written.current && !(await mayWrite(profileName))) return;
      await createAwsProfile({
        profileName,
        accessKey,
        secretKey,
        region,
        sessionToken: profile.sessionToken,
      });
      written.current = profileName;
      const { id } = keepAccount(
        { label: profileName, authMethod: 'accessKey', region, profileName },
        undefined,
        (account) => usesAwsProfile(account, profileName),
      );
      await queries.invalidateQueries({ queryKey: awsProfilesKey });
      await onProfileCreated?.({ profileName, region });
      await signInIfExpected(id);
      if (closings.current === before) close();
    } catch (error) {
      if (closings.current === before) setError(messageOf(error, 'Failed to create profile'));
    }
  });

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
  const { profiles } = await answerOf(api.fetchAwsProfiles());
  if (!profiles.some((profile) => profile.profileName === profileName)) return true;
  return await askToConfirm({
    title: `Replace the access key of "${profileName}"?`,
    message: `This computer's AWS files already have a profile "${profileName}". The AWS CLI and other programs will use the new key too, and the old one cannot be brought back.`,
    confirmLabel: 'Replace key',
  });
}

/** Signs in with the new keys when nobody is signed in, or when they replace those of the session. */
async function signInIfExpected(id: string): Promise<void> {
  const { accounts, activeAccountId } = savedAccountsStore.getState();
  const account = accounts.find((one) => one.id === id);
  const isExpected = !credentialsStore.getState().accessKeyId || id === activeAccountId;
  if (!account || !isExpected) return;
  const result = await switchToSavedAccount(account);
  if (!result.success)
    throw new Error(`The profile is saved, but signing in with it failed: ${result.error}`);
}
