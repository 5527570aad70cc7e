export { uniqueId as generateCallId } from "../../core/uniqueId";
