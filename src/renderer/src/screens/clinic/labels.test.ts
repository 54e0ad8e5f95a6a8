// How patients and waiting times are worded.
import type { ClinicPatient } from '@shared/routes/clinic';
import { expect, it, vi } from 'vitest';
import { patientLine, since } from './labels';

it('leaves out an unknown age, but not a baby’s', () => {
  const line = (age: number | null) =>
    patientLine({ patient: { name: 'Lena', age, sex: 'female' } as ClinicPatient });
  expect([line(null), line(0)]).toEqual(['Lena · F', 'Lena · 0 · F']);
});

it('rounds a wait to minutes, and never below zero', () => {
  const now = 1e12;
  vi.spyOn(Date, 'now').mockReturnValue(now);
  const waits = [-90, 29, 30, 3570, 7500].map((seconds) => since(now - seconds * 1000));
  expect([...waits, since(0)]).toEqual(['0 min', '0 min', '1 min', '1 h 0 min', '2 h 5 min', '']);
});
