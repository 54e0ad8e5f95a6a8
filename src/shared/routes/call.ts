// The payload and response types of a route, and the envelope around every response.
export interface Call<Payload, Result> {
  payload: Payload;
  response: Result;
}

/** The outcome of testing a device or a gateway. */
export interface TestResult {
  ok: boolean;
  message: string;
}

export type RefusalCode = 'UPDATE_INSTALLING' | 'NO_SESSION' | 'FORBIDDEN';

export type ApiReply<Result = unknown> =
  { ok: true; data: Result } | { ok: false; error: string; code?: RefusalCode };
