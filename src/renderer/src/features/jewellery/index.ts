// Jewellery: the day's rates, and the fields of a piece that is priced from them.
export { JewelFields } from './JewelFields';
export { RatesButton } from './RatesButton';
export { loadRateCards } from './rate-cards';
export { TodayRates } from './TodayRates';
