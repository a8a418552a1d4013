#include <libebook/libebook.h>

#include <iostream>
#include <string>

// Adds the vCards on standard input to the desktop's own address book, and prints "added".
int main()
{
    GSList* cards = nullptr;
    std::string card;
    for (std::string line; std::getline(std::cin, line);) {
        card += line + "\r\n";
        if (line == "END:VCARD") {
            cards = g_slist_prepend(cards, e_contact_new_from_vcard(card.c_str()));
            card.clear();
        }
    }

    GError* error = nullptr;
    ESourceRegistry* const registry = e_source_registry_new_sync(nullptr, &error);
    ESource* const source = registry ? e_source_registry_ref_builtin_address_book(registry) : nullptr;
    EClient* const book = source ? e_book_client_connect_sync(source, guint32(-1), nullptr, &error) : nullptr;
    if (book && e_book_client_add_contacts_sync(E_BOOK_CLIENT(book), cards, 0, nullptr, nullptr, &error))
        std::cout << "added";
    else
        std::cout << (error ? error->message : "no address book");
}
