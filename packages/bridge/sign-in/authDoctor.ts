import { ask, request } from '../declare.ts';

/** Finds out why credentials fail or a request is denied. */
export const authDoctorRequests = {
  authDoctorRun: request('authDoctor:run', 'reads'),
  authDoctorListProfiles: ask('authDoctor:listProfiles', 'reads'),
};
