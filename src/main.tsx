import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { initDevConsole } from "./core/log/devConsole";
import { App } from "./shell/App";
import { lacksMenuGesture, raiseMenusByLongPress } from "./ui/longPress";
import { guardPresses } from "./ui/pressGuard";
import "./ui/styles/main.css";

void initDevConsole();
guardPresses();
if (lacksMenuGesture()) raiseMenusByLongPress();

createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <App />
  </StrictMode>,
);
