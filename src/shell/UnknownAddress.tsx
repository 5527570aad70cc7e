/*
 * Draws a dead end for an address without a page, with a link to the homepage.
 */
import { Link } from "react-router";
import { DeadEnd } from "../ui/states/DeadEnd";

export function UnknownAddress() {
  return (
    <DeadEnd title="Страница не найдена" text="Возможно, в адресе опечатка или ссылка устарела.">
      <Link className="btn" to="/homepage">
        На главную
      </Link>
    </DeadEnd>
  );
}
