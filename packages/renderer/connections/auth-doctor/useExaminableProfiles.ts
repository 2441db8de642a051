/*
 * Requests the examinable profiles once, when the component mounts, and keeps list and failure
 * text in one state object, so an answer replaces both together and a failure leaves no old list
 * behind.
 */
import type { ExaminableProfile } from '@corvane/bridge/sign-in/authDoctor.ts';
import { useEffect, useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';

const unreadable = 'Unable to read AWS profiles';

/** The profiles of the AWS files as they are now, or why they cannot be read. */
export function useExaminableProfiles(): { profiles: ExaminableProfile[]; failure: string } {
  const [list, setList] = useState({ profiles: [] as ExaminableProfile[], failure: '' });
  useEffect(() => {
    // The cleanup sets this, so an answer arriving after unmount leaves the state alone.
    let isGone = false;
    answerOf(api.authDoctorListProfiles(), unreadable).then(
      ({ profiles }) => !isGone && setList({ profiles, failure: '' }),
      (error) => !isGone && setList({ profiles: [], failure: messageOf(error, unreadable) }),
    );
    return () => {
      isGone = true;
    };
  }, []);
  return list;
}
