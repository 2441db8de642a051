import type { NewAwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import { useQuery } from '@tanstack/react-query';

/** The query of the access-key profiles; to be invalidated when the AWS files have changed. */
export const awsProfilesKey = ['awsProfiles'];

/** The access-key profiles of the user's AWS files. */
export function useAwsProfiles() {
  return useQuery({
    queryKey: awsProfilesKey,
    async queryFn() {
      const reply = await api.fetchAwsProfiles();
      if (!reply.success) throw new Error(reply.error);
      return reply.profiles;
    },
  });
}

/** Writes a profile into the AWS files. No mutation of the query client: that would keep the secrets. */
export async function createAwsProfile(profile: NewAwsProfile): Promise<void> {
  const reply = await api.createAwsProfile(profile);
  if (!reply.success) throw new Error(reply.error || 'Failed to create AWS profile.');
}
