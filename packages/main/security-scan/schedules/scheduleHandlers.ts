/*
 * Answers the requests to list and to change scan schedules, with failures turned into coded
 * answers by answerCoded. Input is checked first, then the enabled switch decides between making a
 * schedule and pausing one.
 */
import type { scheduleRequests } from '@corvane/bridge/security-scan/schedules.ts';
import { answerCoded } from '../../requests/answer.ts';
import type { Handlers } from '../../requests/bridge.ts';
import { activeProfile } from '../../workbench/index.ts';
import { isOfProfile, makeSchedule, pauseSchedule, type ScheduleServices } from './changeSchedule.ts';
import { readScheduleInput } from './scheduleInput.ts';

const otherwise = 'Unexpected AWS error';

export function scheduleHandlers(services: ScheduleServices): Handlers<typeof scheduleRequests> {
  const { workbench } = services;
  return {
    zavuScansList: () =>
      answerCoded(otherwise, () => {
        // Read at each request, because the profile can change while the handlers stay the same.
        const profile = activeProfile(workbench);
        const schedules = Object.values(workbench.scheduledScans.read());
        return { schedules: schedules.filter((schedule) => isOfProfile(schedule, profile)) };
      }),

    zavuScansSchedule: (request) =>
      answerCoded(otherwise, async () => {
        const wanted = readScheduleInput(request);
        // Pausing does not ask AWS, so it also works while signed out.
        const schedule = wanted.enabled
          ? await makeSchedule(services, wanted)
          : pauseSchedule(services, wanted);
        return { schedule };
      }),
  };
}
