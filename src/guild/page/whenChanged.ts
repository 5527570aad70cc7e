export { whenChanged } from "../../core/whenChanged";
