/*
 * Renders the choice of a target and, for a profile, the list to pick from and the field for its
 * code. It holds no state: values come in as props, and each change goes back through a callback,
 * so the parent decides what a change resets.
 */
import type { ExaminableProfile } from '@corvane/bridge/sign-in/authDoctor.ts';
import {
  Input,
  ModeSwitch,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '../../ui/index.ts';

/**
 * "server" can be chosen only if an endpoint is given in `server`.
 */
export type Target = 'active' | 'profile' | 'server';

interface TargetFieldsProps {
  /** The endpoint where signing in has failed, if that is to be explained. */
  server: string | undefined;
  target: Target;
  onTargetChange: (target: Target) => void;
  profiles: ExaminableProfile[];
  /** Why there are none. */
  failure: string;
  profile: string;
  onProfileChange: (profile: string) => void;
  /**
   * Whether the field for the code is shown beside the list.
   */
  needsCode: boolean;
  code: string;
  /**
   * Gets digits only, six at most: "12a34" arrives as "1234" and "1234567" as "123456".
   */
  onCodeChange: (code: string) => void;
}

/**
 * Has no entry for the server. That one is put in front when there is an endpoint, named after its
 * host, or after the whole text if it does not parse as a URL. The cast below covers the case
 * where it is absent.
 */
const targets = { active: 'Active session', profile: 'AWS profile (~/.aws)' };

/** Chooses what is examined: the session, or a profile with its MFA code. */
export function TargetFields(props: TargetFieldsProps) {
  const { server, target, onTargetChange, profiles, failure, profile, onProfileChange } = props;
  const { needsCode, code, onCodeChange } = props;
  // Says why the list is empty: a failure such as "EACCES: permission denied" comes before the
  // general text, which is for a list that loaded without any profiles.
  const placeholder = profiles.length > 0 ? 'Choose a profile' : failure || 'No profiles found in ~/.aws';
  return (
    <>
      <ModeSwitch<Target>
        label="Diagnosis target"
        modes={
          (server ? { server: URL.parse(server)?.host ?? server, ...targets } : targets) as Record<
            Target,
            string
          >
        }
        mode={target}
        onChange={onTargetChange}
      />
      {target === 'profile' && (
        <>
          <div className="flex gap-2">
            <Select value={profile} disabled={profiles.length === 0} onValueChange={onProfileChange}>
              <SelectTrigger aria-label="AWS profile to test">
                <SelectValue placeholder={placeholder} />
              </SelectTrigger>
              <SelectContent>
                {profiles.map(({ name, label, usesMfa }) => (
                  <SelectItem key={name} value={name}>
                    {`${name} — ${label}${usesMfa ? ' (MFA)' : ''}`}
                  </SelectItem>
                ))}
              </SelectContent>
            </Select>
            {needsCode && (
              <Input
                aria-label="Six-digit MFA code"
                placeholder="MFA code"
                inputMode="numeric"
                autoComplete="one-time-code"
                className="w-28 shrink-0 tabular-nums"
                value={code}
                onChange={({ target }) => onCodeChange(target.value.replace(/\D/g, '').slice(0, 6))}
              />
            )}
          </div>
          <p className="text-muted text-xs">
            Testing resolves the profile exactly as Corvane does (role chains, SSO cache, credential_process)
            and calls the free STS GetCallerIdentity API. A credential_process command will run.
          </p>
        </>
      )}
    </>
  );
}
