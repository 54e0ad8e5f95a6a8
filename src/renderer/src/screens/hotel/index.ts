// The front desk's screens, which the floor plan shows in a hotel.
export { CheckInModal } from './CheckInModal';
export { StayPanel } from './StayPanel';
