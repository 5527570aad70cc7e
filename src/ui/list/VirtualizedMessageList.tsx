export { VirtualList as VirtualizedMessageList } from "./VirtualList";
export type { ListActions } from "./VirtualList";
