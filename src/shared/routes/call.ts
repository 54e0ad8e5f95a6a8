// The shape of one request: what travels to the main process and what comes back.
export interface Call<Payload, Answer> {
  payload: Payload;
  answer: Answer;
}

export type RefusalCode = 'UPDATE_INSTALLING' | 'NO_SESSION' | 'FORBIDDEN';

export type ApiReply<Answer = unknown> =
  { ok: true; data: Answer } | { ok: false; error: string; code?: RefusalCode };
