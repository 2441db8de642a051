import type { NewAwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import { useMutation, useQuery } from '@tanstack/react-query';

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

/** Writes a profile into the AWS files. */
export function useCreateAwsProfile() {
  return useMutation({
    // What is refused once is refused again.
    retry: false,
    async mutationFn(profile: NewAwsProfile) {
      const reply = await api.createAwsProfile(profile);
      if (!reply.success) throw new Error(reply.error || 'Failed to create AWS profile.');
    },
  });
}
