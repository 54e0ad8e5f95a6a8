// Requests for the clinic's patients, visits and beds.
import { method, quietMethod } from './methods';

/** The server's response is relayed unchecked, and a hotspot's sign-in page is a "success" too. */
const listOnly =
  <Args extends unknown[], Item>(request: (...args: Args) => Promise<Item[]>) =>
  async (...args: Args): Promise<Item[]> => {
    const list = await request(...args);
    if (!Array.isArray(list)) throw new Error('Could not contact Pelluvo.');
    return list;
  };

// Loads are quiet: the pages show a failure in one line, instead of a toast at every poll.
export const clinic = {
  doctors: listOnly(quietMethod('clinic:doctors')),
  searchPatients: listOnly(quietMethod('clinic:searchPatients', 'term')),
  history: listOnly(quietMethod('clinic:history', 'patientId')),
  board: listOnly(quietMethod('clinic:board')),
  queue: listOnly(quietMethod('clinic:queue', 'doctorId')),
  beds: listOnly(quietMethod('clinic:beds')),
  // Quiet too, because they are tried again when a colleague was faster.
  attachBill: quietMethod('clinic:attachBill', 'id', 'orderId', 'orderNo', 'revision'),
  saveNotes: quietMethod('clinic:saveNotes', 'id', 'notes', 'revision'),
  register: method('clinic:register'),
  billDraft: method('clinic:billDraft', 'id'),
  cancel: method('clinic:cancel', 'id'),
  call: method('clinic:call', 'id', 'doctorId'),
  toBilling: method('clinic:toBilling', 'id'),
  admit: method('clinic:admit', 'id', 'bedId'),
  addGiven: method('clinic:addGiven', 'id', 'item'),
  saveBed: listOnly(method('clinic:saveBed')),
  deleteBed: listOnly(method('clinic:deleteBed', 'id')),
};
