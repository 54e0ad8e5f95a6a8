// The table of requests that the practice vendor server answers.

/**
 * @typedef {import('./data.mjs').Data} Data
 * @typedef {import('./data.mjs').Owner} Owner
 * @typedef {import('./data.mjs').Shop} Shop
 * @typedef {object} Call
 * @property {Data} data
 * @property {Record<string, any>} body
 * @property {string[]} params What the path's placeholders held.
 * @property {string} base The server's own address.
 * @property {Owner} owner Whose token or whose shop's key came along; none on open requests.
 * @property {Shop} shop The shop whose key came along.
 * @typedef {'open' | 'owner' | 'shop'} Caller
 * @typedef {{ method: string, path: RegExp, caller: Caller, answer: (call: Call) => unknown }} Route
 */

/** @type {Route[]} */
export const routes = [];

/**
 * An object is answered as JSON, a text as a page.
 * @param {string} request Method and path; `:` stands for a part that varies.
 * @param {Caller} caller
 * @param {Route['answer']} answer
 */
export function serve(request, caller, answer) {
  const [method = '', path = ''] = request.split(' ');
  routes.push({ method, path: new RegExp(`^${path.replaceAll(':', '([^/]+)')}$`), caller, answer });
}

/** What the till shows to the person in front of it. */
export class Refusal extends Error {
  /** @param {number} status @param {string} message */
  constructor(status, message) {
    super(message);
    this.status = status;
  }
}
