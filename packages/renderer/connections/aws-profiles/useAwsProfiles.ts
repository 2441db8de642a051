import type { NewAwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import { useQuery } from '@tanstack/react-query';
import { answerOf } from '../../answers/answerOf.ts';

/** The query of the access-key profiles; to be invalidated when the AWS files have changed. */
export const awsProfilesKey = ['awsProfiles'];

/** The access-key profiles of the user's AWS files. */
export function useAwsProfiles() {
  return useQuery({
    queryKey: awsProfilesKey,
    queryFn: async () => (await answerOf(api.fetchAwsProfiles())).profiles,
  });
}

/** Writes a profile into the AWS files. */
export async function createAwsProfile(profile: NewAwsProfile): Promise<void> {
  await answerOf(api.createAwsProfile(profile), 'Failed to create AWS profile.');
}
